const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="34" height="64" viewBox="0 0 34 64"><path d="M29 5 5 32l24 27" fill="none" stroke="#333" stroke-width="6" stroke-linecap="round" stroke-linejoin="round"/></svg>`

/** The arrow of all bars. Not a file: people must find the way back while nothing arrives. */
export const backIcon = URL.createObjectURL(new Blob([drawing], { type: 'image/svg+xml' }))
