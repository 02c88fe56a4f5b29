/** Numbers between 0 and 1, always the same ones for the same seed. */
function dice(seed: string) {
  // Folds the seed character by character into one 32-bit number; Math.imul keeps each product
  // within 32 bits, where a plain * would lose the low digits.
  let state = Array.from(seed).reduce((sum, sign) => Math.imul(sum ^ sign.codePointAt(0)!, 16777619), 2166136261)
  return () => {
    state = Math.imul(state ^ (state >>> 15), 2246822519) + 0x9e3779b9
    // The unsigned shift makes a negative state positive, so the result is at least 0 and stays
    // below 1.
    return ((state ^ (state >>> 13)) >>> 0) / 2 ** 32
  }
}

/** Sky from top to bottom, sun, mountains, then the hills from far to near. */
const lights = [
  ['#a9dcf7', '#fdf3da', '#ffe596', '#a8cbd3', '#a5d18a', '#7fbf62'],
  ['#7fc4f3', '#e3f4ff', '#fff6c9', '#93b9cf', '#8fcb74', '#62ae4d'],
  ['#f8b27e', '#ffe9c9', '#fff3d6', '#cfa596', '#c7b566', '#93a04a'],
  ['#cfe9dd', '#f8f5e2', '#ffffff', '#b4cfc6', '#a4cda0', '#76b07b'],
  ['#9fc3ee', '#ffdfd0', '#fff0c4', '#a7afcc', '#93c08d', '#649f68'],
] as const
const crops = ['#6fb64f', '#eec14a', '#4f9f58', '#a5c94d', '#d9a441']

/** A picture of some countryside: sky, sun, hills, a farmhouse with trees, and a field in front. */
export function drawScene(seed: string, width = 1200, height = 675) {
  // All parts draw from this one sequence, in the order the code runs. One roll more, or two
  // swapped, changes whatever is drawn after it in every landscape.
  const roll = dice(seed)
  const between = (from: number, to: number) => Math.round(from + roll() * (to - from))
  const one = <T>(list: readonly T[]) => list[between(0, list.length - 1)]!
  const [high, low, sun, mountain, hill, meadow] = one(lights)
  const crop = one(crops)
  // A hundredth of the shorter side, so house and trees keep their size when the picture stands
  // upright: 6.75 for 1200 by 675 and for 675 by 1200.
  const unit = Math.min(width, height) / 100

  /** Everything below a gently rolling line. */
  function land(top: number, swing: number, steps: number) {
    // top and swing are shares of the height: 0.46 and 0.1 in a picture 675 high give points
    // between 243 and 378.
    const heights = Array.from({ length: steps + 1 }, () => between((top - swing) * height, (top + swing) * height))
    const step = Math.round(width / steps)
    // Both control points lie halfway along the step, each at the height of its own end. The curve
    // is therefore level at every joint, and the pieces meet without a kink.
    const line = heights.slice(1).map((y, i) => {
      const [from, to] = [i * step, (i + 1) * step]
      return `C${from + step / 2} ${heights[i]} ${to - step / 2} ${y} ${to} ${y}`
    })
    return `M0 ${heights[0]}${line.join('')}V${height}H0Z`
  }
  const cloud = () => {
    const [x, y, size] = [between(0, width), between(height * 0.08, height * 0.3), between(4, 8) * unit]
    return `<g fill="#fff" opacity=".75"><ellipse cx="${x}" cy="${y}" rx="${size * 2}" ry="${size * 0.55}"/><circle cx="${x - size * 0.4}" cy="${y - size * 0.3}" r="${size * 0.7}"/><circle cx="${x + size * 0.5}" cy="${y - size * 0.1}" r="${size * 0.55}"/></g>`
  }
  const tree = (x: number, y: number, size: number) =>
    `<path d="M${x} ${y}v${-size}" stroke="#8a6a48" stroke-width="${size / 7}"/><ellipse cx="${x}" cy="${y - size * 1.2}" rx="${size * 0.48}" ry="${size * 0.68}" fill="${one(['#4d9350', '#5da552', '#3f8456'])}"/>`
  const house = (x: number, y: number, size: number) =>
    `<g transform="translate(${x} ${y}) scale(${size / 100})"><path d="M0 0V-52H96V0Z" fill="#fffaf0"/><path d="M-14-48 22-92H74L110-48Z" fill="${one(['#d9694f', '#7d8894', '#c98545'])}"/><path d="M40 0V-32H58V0Z" fill="#a8744a"/><path d="M10-36H28V-20H10ZM70-36H88V-20H70Z" fill="#9fcbe0"/></g>`

  const horizon = between(height * 0.62, height * 0.68)
  const home = between(width * 0.12, width * 0.7)
  // The rows fan out from one point above the field; the clip path hides the place where they
  // meet, which leaves furrows running into the distance.
  const rows = Array.from(
    { length: 15 },
    (_, i) => `M${width / 2} ${horizon - 8 * unit}L${((i - 5) * width) / 5} ${height}`,
  )
  // Later parts cover earlier ones: the meadow comes after house and trees so that its edge hides
  // where they touch the ground, and the field lies over the meadow.
  return [
    `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="${height}" viewBox="0 0 ${width} ${height}">`,
    `<linearGradient id="sky" x2="0" y2="1"><stop stop-color="${high}"/><stop offset=".7" stop-color="${low}"/></linearGradient>`,
    `<path d="M0 0H${width}V${height}H0Z" fill="url(#sky)"/>`,
    `<circle cx="${between(width * 0.15, width * 0.85)}" cy="${between(height * 0.14, height * 0.34)}" r="${7 * unit}" fill="${sun}"/>`,
    cloud(),
    cloud(),
    `<path d="${land(0.46, 0.1, 5)}" fill="${mountain}"/><path d="${land(0.56, 0.05, 4)}" fill="${hill}"/>`,
    tree(home - 12 * unit, horizon, 13 * unit),
    house(home, horizon, 17 * unit),
    tree(home + 24 * unit, horizon + unit, 10 * unit),
    tree(home + 31 * unit, horizon + unit, 14 * unit),
    `<path d="${land((horizon - unit) / height, 0.012, 3)}" fill="${meadow}"/>`,
    `<clipPath id="field"><path d="${land((horizon + 9 * unit) / height, 0.02, 2)}"/></clipPath>`,
    `<g clip-path="url(#field)"><path d="M0 0H${width}V${height}H0Z" fill="${crop}"/>`,
    `<path d="${rows.join('')}" stroke="#000" stroke-opacity=".1" stroke-width="${1.6 * unit}"/></g></svg>`,
  ].join('')
}
