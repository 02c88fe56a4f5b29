import { box, disc, shape } from '../../scripts/draw.mjs'

/** What has no emoji of its own, or a misleading one, by the emoji that comes nearest; 100 by 100. */
const drawings: Record<string, string[]> = {
  '🎃': [
    `<ellipse cx="26" cy="60" rx="21" ry="29" fill="#e57f1f"/><ellipse cx="74" cy="60" rx="21" ry="29" fill="#d8741a"/>`,
    `<ellipse cx="38" cy="60" rx="20" ry="32" fill="#f3942f"/><ellipse cx="62" cy="60" rx="20" ry="32" fill="#ec8a27"/>`,
    `<ellipse cx="50" cy="60" rx="15" ry="33" fill="#fba546"/>`,
    shape('M45 31C46 22 43 17 37 13L46 8C53 14 55 22 55 31Z', '#6f8f3c'),
    `<ellipse cx="44" cy="46" rx="4" ry="10" fill="#ffc987" opacity=".8"/>`,
  ],
  '🍄': [
    shape('M37 52H63C61 66 62 78 66 88C58 94 42 94 34 88C38 78 39 66 37 52Z', '#f1dfc2'),
    shape('M6 52C8 26 28 10 50 10S92 26 94 52C80 62 20 62 6 52Z', '#8a5a35'),
    shape('M6 52C20 62 80 62 94 52C90 60 70 66 50 66S10 60 6 52Z', '#dcc29a'),
    shape('M30 26L40 32L34 38ZM56 20L64 30L54 32ZM70 36L80 42L70 46ZM44 42L52 46L44 50Z', '#c99a68'),
  ],
  '💩': [
    shape('M22 26C18 50 16 72 20 90C38 95 62 95 80 90C84 72 82 50 78 26Z', '#f4ecd8'),
    shape('M22 26C36 20 64 20 78 26L74 14C60 9 40 9 26 14Z', '#dccfae'),
    box(24, 40, 52, 34, 4, '#5fa64a'),
    shape(
      'M50 70C50 60 50 54 50 48M50 60C42 60 38 54 38 48C46 48 50 54 50 60ZM50 56C58 56 62 50 62 44C54 44 50 50 50 56Z',
      '#fff',
    ),
  ],
  '🧻': [
    shape('M30 30L84 14C94 22 94 50 84 58L30 74Z', '#c9d6de'),
    shape('M30 74L84 58L96 80L44 94Z', '#e3ecf1', 'opacity=".9"'),
    `<ellipse cx="30" cy="52" rx="14" ry="22" fill="#9fb2be"/><ellipse cx="30" cy="52" rx="9" ry="15" fill="#c9d6de"/>`,
    disc(30, 52, 4, '#6d7f8a'),
  ],
}

/** One of these, as a part of a picture; nothing for what its emoji shows well. */
export const drawnSign = (character: string, size: number, x: number, y: number) =>
  drawings[character] &&
  `<svg x="${x}" y="${y}" width="${size}" height="${size}" viewBox="0 0 100 100">${drawings[character].join('')}</svg>`
