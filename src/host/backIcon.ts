/** The arrow of all bars. Not a file: people must find the way back while nothing arrives. */
export const backIcon =
  "data:image/svg+xml,%3Csvg xmlns='http://www.w3.org/2000/svg' width='34' height='64' viewBox='0 0 34 64'%3E%3Cpath d='M29 5 5 32l24 27' fill='none' stroke='%23333' stroke-width='6' stroke-linecap='round' stroke-linejoin='round'/%3E%3C/svg%3E"
