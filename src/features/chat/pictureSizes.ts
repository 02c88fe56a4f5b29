/** How a photo stands in a chat, in rpx, by the size that it has itself. */
export function pictureSize(width: number, height: number) {
  const ratio = width / height
  if (!ratio || !Number.isFinite(ratio) || Math.abs(ratio - 1) < 0.05) return { width: 300, height: 300 }
  const short = (side: number) => Math.min(300, Math.max(150, Math.round(side)))
  return ratio > 1 ? { width: 300, height: short(300 / ratio) } : { width: short(300 * ratio), height: 300 }
}
export type PictureSize = ReturnType<typeof pictureSize>
