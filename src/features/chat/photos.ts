import { onUnmounted, ref, watch, type Ref } from 'vue'
import { currentToken } from '@/utils/session'
import { useMediaUpload, type MediaResource } from '@/utils/upload'

/** The photos on their way to a farm, also while its chat is closed; they end with the sign-in. */
interface Album {
  token?: string
  photos: Ref<MediaResource[]>
  /** What some connection has taken: the same chat may be open twice. */
  taken: Set<string>
  /** What went out on a connection that broke, by its address: it may have arrived, and a second try gives it another. */
  inDoubt: Map<string, MediaResource>
}
const albums = new Map<string, Album>()
function albumOf(farm_id: string) {
  const token = currentToken()
  const known = albums.get(farm_id)
  if (known && known.token === token) return known
  const album: Album = { token, photos: ref([]), taken: new Set(), inDoubt: new Map() }
  albums.set(farm_id, album)
  return album
}

/**
 * Photos on their way into a chat. Each is sent once it is uploaded, and stays here until the server has sent it to
 * everybody: what the camera has just taken may be nowhere else. `send` tells whether the connection took it.
 */
export function usePhotos(farm_id: string, send: (address: string, isWanted: () => boolean) => Promise<boolean>) {
  const { photos, taken, inDoubt } = albumOf(farm_id)
  const { chooseImage } = useMediaUpload()
  /** What this page's connection has taken. */
  const underway = new Set<string>()
  function release(address: string) {
    underway.delete(address)
    taken.delete(address)
  }
  let hasLeft = false
  onUnmounted(() => {
    hasLeft = true
    underway.forEach(release)
  })

  const add = (from: 'album' | 'camera') =>
    chooseImage({ vmodeLsit: photos.value, count: photos.value.length + 1, sourceType: [from], isCrop: false })

  async function sendPhoto(photo: MediaResource) {
    const { onlinePath } = photo
    if (!onlinePath || taken.has(onlinePath)) return
    underway.add(onlinePath)
    taken.add(onlinePath)
    if (!(await send(onlinePath, () => !hasLeft && photos.value.includes(photo)))) lose(onlinePath)
  }
  watch(photos, (all) => all.forEach(sendPhoto), { deep: true, immediate: true })

  function lose(address: string) {
    if (!underway.has(address)) return // the page has closed: the next one sends it
    release(address)
    const photo = photos.value.find(({ onlinePath }) => onlinePath === address)
    if (!photo) return
    inDoubt.set(address, photo)
    photo.onlinePath = '' // the user may try it again
  }

  return {
    list: photos,
    add,
    arrived(address: string) {
      release(address)
      const known = inDoubt.get(address)
      inDoubt.delete(address)
      photos.value = photos.value.filter((photo) => photo !== known && photo.onlinePath !== address)
    },
    /** The connection that has taken it has ended. */
    lose,
  }
}
