/*
 * Holds the state of the form for farm news, whether new or being corrected. An edited item is
 * handed over as JSON and fills the form first, then a kept draft goes over it, and later choices
 * of ingredients replace those shown. Publishing turns the state into a request; success alone
 * discards the draft and tells the lists to renew themselves.
 */
import { reactive } from 'vue'
import { getStore, handed, onHandedBack, refill, tellAll } from '@/host'
import { managedFarm } from '@/records/managedFarm'
import { useSignature } from '@/records/member'
import { listTrends, ownWorks, typedText, type TrendItem } from '@/records/posts'
import { submit } from '@/utils/api'
import { useDraft, whenChanged, type Draft } from '@/utils/drafts'
import { findIn, sendOnce, unlessFound } from '@/utils/sendOnce'
import type { FoodMaterial } from './ingredients'

declare module '@/host/storage' {
  interface Stored {
    /** Farm news that is not published yet. */
    trendsAdd: Draft<TrendDraft>
  }
}
declare module '@/utils/api' {
  interface Services {
    '/api/trendsAdd': (sent: TrendPublication) => void
    '/api/trendsEdit': (sent: TrendPublication & Pick<EditedTrend, 'trends_id' | 'show'>) => void
  }
}

interface TrendPublication extends Pick<TrendItem, 'image' | 'content' | 'author' | 'author_header'> {
  /** Such news has none. */
  title: ''
  /** The ingredients, as JSON. */
  material: string
}

interface TrendDraft {
  /** Addresses joined by commas. */
  arrimg: string
  content: string
  gerlist: FoodMaterial[]
}

/** Farm news with all that its form changes. */
interface EditedTrend extends TrendItem {
  /**
   * May be absent, which the form treats as no ingredients.
   */
  book?: FoodMaterial[]
  show: 0 | 1
}

/** The service keeps this many ingredients; the others are only counted. */
const most = 3

/**
 * Sends new farm news. If that fails, the ten latest of the author's own are searched for the same
 * pictures and text, so that news which did arrive counts as published.
 */
async function add(written: TrendPublication) {
  const { image, content } = written
  const find = async () => {
    const own = { farm_user_id: await managedFarm(), create_id: getStore('user_id') || 0 }
    return findIn(await listTrends({ current_page: 0, page_size: 10, ...own }), { image, content })
  }
  return submit('/api/trendsAdd', written, { failure: '发布失败' }).catch(unlessFound(find))
}

/** New farm news with its draft, or some that its author corrects. */
export function useTrendForm(isEdit: boolean) {
  const signature = useSignature()
  const handedOver = isEdit && handed('space')
  const edited: EditedTrend | undefined = handedOver ? JSON.parse(handedOver) : undefined

  const trend = reactive({ arrimg: '', content: '', gerlist: [] as FoodMaterial[], more: 0 })
  // Keeps the first three and counts the rest: five chosen give three in `gerlist` and `more` 2,
  // two chosen give `more` 0.
  function takeIngredients(chosen: FoodMaterial[]) {
    trend.gerlist = chosen.slice(0, most)
    trend.more = Math.max(0, chosen.length - most)
  }
  if (edited) {
    Object.assign(trend, { arrimg: edited.image, content: typedText(edited.content) })
    takeIngredients(edited.book ?? [])
  }
  // `more` is left out, as it merely counts what is neither kept nor sent.
  const written = whenChanged(() => {
    const { arrimg, content, gerlist } = trend
    return { arrimg, content, gerlist }
  })
  const draft = useDraft('trendsAdd', written, { isEdit, id: edited?.trends_id, guardsEdit: true })
  // Has to follow the filling from `edited`, or the published text would overwrite what its author
  // had already changed.
  draft.resume((kept) => refill(trend, kept))
  onHandedBack('selectedFood', takeIngredients)

  async function publish() {
    const written: TrendPublication = {
      ...signature(),
      title: '',
      image: trend.arrimg,
      content: trend.content,
      // The service knows the unit by the ingredient's own number.
      material: JSON.stringify(trend.gerlist.map(({ material_id }) => ({ material_id, unit: material_id, number: 0 }))),
    }
    // New news goes through `sendOnce`, since repeating it could add a second item; a correction
    // names its `trends_id` and so meets the same item again.
    const isDone = edited
      ? await submit(
          '/api/trendsEdit',
          { ...written, trends_id: edited.trends_id, show: edited.show },
          { failure: '更新失败' },
        )
      : await sendOnce({ name: '动态', ...ownWorks(3) }, () => add(written))
    // Leaving here keeps the draft for another attempt.
    if (!isDone) return false
    draft.discard()
    tellAll('essayUpdataItem', { name: 'updataNewList' })
    return true
  }

  // `isLost` means that an edit was asked for but no item was handed over, so there is nothing to
  // correct.
  return { trend, draft, isLost: isEdit && !edited, publish }
}
