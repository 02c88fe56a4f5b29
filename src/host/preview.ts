import { showImagePreview } from 'vant/es'
import 'vant/es/image-preview/style'

export const previewImages = (images: string[], startPosition: number) =>
  void showImagePreview({ images, startPosition, closeable: true })
