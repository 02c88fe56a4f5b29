/*
 * Shows images in a layer that can be closed from outside; a new preview first closes the last.
 */
import { showImagePreview } from 'vant/es'
import 'vant/es/image-preview/style'
import { openLayer } from './layers'

let closed = () => {}

export function previewImages(images: string[], startPosition: number) {
  closed()
  const onClose = () => closed()
  const preview = showImagePreview({ images, startPosition, closeable: true, closeOnPopstate: false, onClose })!
  closed = openLayer(preview.close)
}
