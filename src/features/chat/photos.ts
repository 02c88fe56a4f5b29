import { onUnmounted, ref, watch, type Ref } from 'vue'
import { currentToken } from '@/utils/session'
import { useMediaUpload, type MediaResource } from '@/utils/upload'

/** The photos on their way to each farm, also while the chat is closed; they end with the sign-in. */
const albums = new Map<string, { token?: string; photos: Ref<MediaResource[]> }>()
function albumOf(farm_id: string) {
  const token = currentToken()
  const known = albums.get(farm_id)
  if (known && known.token === token) return known.photos
  const photos = ref<MediaResource[]>([])
  albums.set(farm_id, { token, photos })
  return photos
}

/**
 * Photos on their way into a chat. Each is sent once it is uploaded, and stays here until the server has sent it to
 * everybody: what the camera has just taken may be nowhere else. `send` tells whether the connection took it.
 */
export function usePhotos(farm_id: string, send: (address: string, isWanted: () => boolean) => Promise<boolean>) {
  const photos = albumOf(farm_id)
  const { chooseImage } = useMediaUpload()
  let hasLeft = false
  onUnmounted(() => (hasLeft = true))

  const add = (from: 'album' | 'camera') =>
    chooseImage({ vmodeLsit: photos.value, count: photos.value.length + 1, sourceType: [from], isCrop: false })

  const underway = new Set<string>()
  async function sendPhoto(photo: MediaResource) {
    const { onlinePath, uploadStatus } = photo
    if (uploadStatus !== 2 || underway.has(onlinePath)) return
    underway.add(onlinePath)
    if (!(await send(onlinePath, () => !hasLeft && photos.value.includes(photo)))) lose(onlinePath)
  }
  watch(photos, (all) => all.forEach(sendPhoto), { deep: true, immediate: true })

  function lose(address: string) {
    underway.delete(address)
    const photo = photos.value.find(({ onlinePath }) => onlinePath === address)
    if (photo && !hasLeft) photo.uploadStatus = 3 // the user may try it again
    return !!photo
  }

  return {
    list: photos,
    add,
    arrived(address: string) {
      underway.delete(address)
      photos.value = photos.value.filter(({ onlinePath }) => onlinePath !== address)
    },
    /** The connection has ended; true when photos were on their way. */
    ended: () => [...underway].filter(lose).length > 0,
  }
}
