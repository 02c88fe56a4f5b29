import { onUnmounted, ref } from 'vue'
import { emit, onEvent, onShow, setStore } from '@/host'
import { tellFailure } from '@/utils/api'
import { isSameId } from '@/utils/ids'
import { lastOnly } from '@/utils/latest'
import { ask } from '@/utils/api'
import { hasCover, loadVillage, type VillageRecord } from './village'

/** A village and its photos, in step with what other pages change. */
export function useVillage(village_id: string) {
  const village = ref<VillageRecord>()
  const photos = ref<string[]>([])
  const state = ref<'loading' | 'lost' | 'failed'>('loading')

  /** As it was when the page opened. */
  let wasSubscribed: boolean | undefined
  let changes = 0

  const begin = lastOnly()
  async function loadRecord(): Promise<void> {
    const isLast = begin()
    const known = changes
    const found = await loadVillage(village_id)
    if (!isLast()) return
    if (known !== changes) return loadRecord() // the answer may be older than the change
    if (!found) return void (state.value = 'lost')
    wasSubscribed ??= Boolean(found.is_follow)
    village.value = { ...found, album: found.album?.filter(hasCover) }
    setStore('villageName', found.name)
  }

  let hasPhotos = false
  async function loadPhotos() {
    if (hasPhotos) return
    const months = await ask('/api/ma/village/imageList', { village_id }, { quiet: true })
    if (!months) return
    hasPhotos = true
    photos.value = Object.values(months).flatMap((month) => month.map(({ url }) => url))
    if (!photos.value[0]) return
    setStore('villageAvatar', photos.value[0])
    setStore('villageAvatarOf', village_id)
  }

  async function load() {
    if (!village_id) return void (state.value = 'lost')
    state.value = 'loading'
    loadPhotos().catch(() => {}) // asked for again at the next showing
    await loadRecord().catch((error) => {
      state.value = 'failed'
      tellFailure(error)
    })
  }
  onShow(load)

  onEvent('essayUpdataItem', ({ name, value, user_id }) => {
    if (name !== 'is_follow_farm' || !isSameId(user_id, village_id)) return
    changes++
    if (village.value) village.value = { ...village.value, is_follow: Boolean(value) }
  })
  onEvent('countryAlbumDel', (id) => {
    if (village.value) village.value.album = village.value.album?.filter((album) => !isSameId(album.id, id))
  })
  onUnmounted(() => {
    if (village.value && Boolean(village.value.is_follow) !== wasSubscribed) emit('refreshFollowVillage')
  })

  return { village, photos, state, load }
}
