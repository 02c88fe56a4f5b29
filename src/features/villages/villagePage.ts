/*
 * Keeps one village and its photos for the page that shows it. Each showing loads the village
 * again, while the photos are asked for until they have once arrived. Events from other pages
 * change the loaded village in place or load it anew, and on unmounting the home page hears of a
 * subscription that has changed.
 */
import { onUnmounted, ref } from 'vue'
import { onEvent, onShow, setStore, tellAll } from '@/host'
import { ask } from '@/utils/api'
import { isSameId } from '@/utils/ids'
import { useRecord } from '@/utils/record'
import { hasCover, loadVillage } from './village'

/** A village and its photos, in step with what other pages change. */
export function useVillage(village_id: string) {
  /** As it was when the page opened. */
  let wasSubscribed: boolean | undefined

  const record = useRecord(async () => {
    if (!village_id) return
    loadPhotos().catch(() => {}) // asked for again at the next showing
    const found = await loadVillage(village_id)
    if (!found) return
    // Only the first load sets this. Subscribing and cancelling again therefore ends where it
    // began, and nobody is told.
    wasSubscribed ??= Boolean(found.is_follow)
    setStore('villageName', found.name)
    return { ...found, album: found.album?.filter(hasCover) }
  })
  const { found: village, load, outdate } = record

  const photos = ref<string[]>([])
  const hasPhotos = ref(false)
  async function loadPhotos() {
    if (hasPhotos.value) return
    const months = await ask('/api/ma/village/imageList', { village_id })
    // Without an answer `hasPhotos` stays false, so the next load tries again; null counts as an
    // answer with no photos.
    if (months === undefined) return
    hasPhotos.value = true
    photos.value = Object.values(months ?? {}).flatMap((month) => month.map(({ url }) => url))
    if (!photos.value[0]) return
    setStore('villageAvatar', photos.value[0])
    setStore('villageAvatarOf', village_id)
  }

  onShow(load)

  onEvent('essayUpdataItem', ({ name, value, user_id }) => {
    if (name !== 'is_follow_farm' || !isSameId(user_id, village_id)) return
    outdate()
    if (village.value) village.value = { ...village.value, is_follow: Boolean(value) }
  })
  onEvent('villageRoomLeft', (id) => void (isSameId(id, village_id) && load()))
  onEvent('countryAlbumDel', (id) => {
    if (village.value) village.value.album = village.value.album?.filter((album) => !isSameId(album.id, id))
  })
  onUnmounted(() => {
    if (village.value && Boolean(village.value.is_follow) !== wasSubscribed) tellAll('refreshFollowVillage')
  })

  return { record, village, photos, hasPhotos }
}
