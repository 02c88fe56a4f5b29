/**
 * Describes the helpers of `draw.mjs` to TypeScript, which is plain JavaScript and carries no
 * types. The small helpers return SVG markup as strings, and the larger ones take such strings as
 * parts and wrap them into a whole picture. Since a drawing is just a string, the compiler cannot
 * tell one from any other text. A signature changed there must be changed here by hand.
 */
type Drawing = string
/**
 * Drawings by file name.
 */
type Pictures = Record<string, Drawing>

export const accent: string
export const green: string
export const red: string
export const blue: string
export const dark: string
export const middle: string
export const weak: string
export const pale: string
export const white: string

export function iconFile(name: string): string
export function picture(width: number, height: number, ...parts: Drawing[]): Drawing
export function stretching(width: number, height: number, ...parts: Drawing[]): Drawing
export function icon(name: string, colour: string, size?: number, x?: number, y?: number): Drawing
export function emoji(character: string, size: number, x?: number, y?: number): Drawing
export function fade(id: string, from: string, to: string): Drawing
export function disc(x: number, y: number, radius: number, fill: string, more?: string): Drawing
export function box(
  x: number,
  y: number,
  width: number,
  height: number,
  radius: number,
  fill: string,
  more?: string,
): Drawing
export function shape(path: string, fill: string, more?: string): Drawing
export function text(words: string, x: number, y: number, size: number, fill: string, more?: string): Drawing
export function onDisc(name: string, ground: string, colour?: string, size?: number): Drawing
export function emptyScene(character: string): Drawing
export function emblem(ear?: string, sky?: [string, string]): Drawing
export function wordmark(colour: string, ear?: string, sky?: [string, string]): Drawing
export function icons(colour: string, names: Record<string, string>): Pictures
/**
 * With `tag-#.svg` and the keys `red` and `blue`, it gives `tag-red.svg` and `tag-blue.svg`;
 * `draw` gets the variant first, then its key.
 */
export function series<Variant>(
  file: string,
  variants: Record<string, Variant>,
  draw: (variant: Variant, key: string) => Drawing,
): Pictures
export function message(name: string, colour: string, ground: string): Drawing
export function stamp(look: [words: string, colour: string]): Drawing
export function halfCoupon(from: string, to: string): Drawing
