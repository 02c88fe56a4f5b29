/** The SVG file of a Phosphor icon; the end of its name tells its weight, as in "heart-fill". */
export function iconFile(name) {
  const weight = /-(thin|light|bold|fill|duotone)$/.exec(name)?.[1] ?? 'regular'
  return `node_modules/@phosphor-icons/core/assets/${weight}/${name}.svg`
}
