/** How photos stand together: one wide, two or three in a row, or one large beside two small. */
type BlockType = 1 | 2 | 3 | 4
export interface PhotoBlock {
  type: BlockType
  images: string[]
}

const holds = { 1: 1, 2: 2, 3: 3, 4: 3 } as const
const types = [1, 2, 3, 4] as const

/** The next block for at most `room` photos; no type comes again within three blocks unless nothing else fits. */
function pickPhotoBlock(photos: string[], from: number, latest: BlockType[], room: number): PhotoBlock {
  const most = Math.max(1, Math.min(room || 3, photos.length - from))
  const fitting = types.filter((type) => holds[type] <= most)
  const fresh = fitting.filter((type) => !latest.includes(type))
  const choice = fresh.length ? fresh : fitting
  const type = choice[Math.floor(Math.random() * choice.length)]!
  return { type, images: photos.slice(from, from + holds[type]) }
}

/** Blocks for the next nine photos, or for as many as there are; a wall begins with a wide one. */
export function nextBlocks(photos: string[], blocks: PhotoBlock[]) {
  const added: PhotoBlock[] = []
  const placed = () => [...blocks, ...added].reduce((sum, { images }) => sum + images.length, 0)
  const start = placed()
  const end = Math.min(photos.length, start + 9)
  if (!start && photos.length) added.push({ type: 1, images: photos.slice(0, 1) })
  while (placed() < end) {
    const latest = [...blocks, ...added].slice(-2).map(({ type }) => type)
    added.push(pickPhotoBlock(photos, placed(), latest, end - placed()))
  }
  return added
}
