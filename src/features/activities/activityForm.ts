/*
 * Holds the state of the form for an activity and sends it off, as a new activity or as a
 * correction. A record handed over through storage is turned by `filledIn` into what the inputs
 * work with, and `publish` turns that back into what the server takes. Meanwhile `useDraft`
 * follows the reactive form, may offer an earlier draft to fill it with, and lets go of the draft
 * once publishing has succeeded. A new activity goes through `sendOnce`, with a look at the list
 * when the sending fails.
 */
import { reactive, ref } from 'vue'
import { handed, refill } from '@/host'
import { useSignature } from '@/records/member'
import { picturesOf } from '@/records/posts'
import { ask, submit } from '@/utils/api'
import { useDraft, whenChanged, type Draft } from '@/utils/drafts'
import { plainYuan, toFen } from '@/utils/money'
import { findIn, sendOnce, unlessFound } from '@/utils/sendOnce'
import { addressesOf, storedImage, type MediaResource } from '@/utils/upload'
import type { ActivityRecord } from './activity'
import { listActivities, type ActivityListItem } from './lists'

declare module '@/host/storage' {
  interface Stored {
    /** An activity that is not published yet. */
    releaseAdd: Draft<ActivityDraft>
  }
}
declare module '@/utils/api' {
  interface Services {
    '/api/ActivityCate': () => ActivityCategory[]
    '/api/activityAdd': (sent: ActivityPublication) => void
    '/api/activityEdit': (sent: ActivityPublication & Pick<ActivityRecord, 'activity_id' | 'show'>) => void
  }
}

/**
 * `number` is not among these, because it is sent as the typed text and not as the record's
 * number.
 */
type Written = 'cate_id' | 'tittle' | 'header' | 'image' | 'content' | 'area_id' | 'address' | 'reality'
interface ActivityPublication extends Pick<ActivityRecord, Written | 'start_time' | 'end_time' | 'begin_time'> {
  /** Places as typed. */
  number: string
  author: string
  author_header: string
}

interface ActivityCategory {
  cate_id: number
  name: string
}

/** What an organizer fills in. */
interface ActivityDraft {
  arrimg: MediaResource[]
  tittle: string
  /** When people can sign up, in seconds; the activity begins when that ends. */
  datetimerange: [start: number, end: number]
  /** Places as typed; empty or 0 for as many as come. */
  number: string
  /** Province, city and district: their ids, joined by "-". */
  classes: string
  address1: string
  /** HTML. */
  content: string
  /** Address of the cover. */
  path: string
  cate_id: number
  /** It is free. */
  checkvalue: boolean
  /** The fee as typed, in yuan. */
  reality: string
}

/**
 * Makes a new object for each form, since the form is changed in place.
 */
const empty = (): ActivityDraft => ({
  arrimg: [],
  tittle: '',
  datetimerange: [0, 0],
  number: '',
  classes: '',
  address1: '',
  content: '',
  path: '',
  cate_id: 0,
  checkvalue: true,
  reality: '',
})

/**
 * The way back from `publish`: commas become "-", a limit of 0 becomes an empty field, and a fee
 * of 1250 fen becomes 12.5 yuan with `checkvalue` off. What is changed in one has to be changed in
 * the other.
 */
const filledIn = (activity: ActivityRecord): ActivityDraft => ({
  arrimg: picturesOf(activity.image).map(storedImage),
  tittle: activity.tittle,
  datetimerange: [activity.start_time, activity.end_time],
  number: String(activity.number || ''),
  classes: activity.area_id.replaceAll(',', '-'),
  address1: activity.address,
  content: activity.content,
  path: activity.header,
  cate_id: activity.cate_id,
  checkvalue: !activity.reality,
  reality: activity.reality ? plainYuan(activity.reality) : '',
})

export const ownActivities = { address: '/package2/pages/activity/activitytxt/activitytxt', query: { id: 1 } } as const
const deed = { name: '活动', records: '我的活动', ...ownActivities } as const

/** A new activity with its draft, or one that its organizer corrects. */
export function useActivityForm(isEdit: boolean) {
  const signature = useSignature()
  // Read only for an edit. When nothing was handed over, `edited` stays undefined, the form starts
  // empty and `isLost` tells the page.
  const handedOver = isEdit && handed('activeDetail')
  const edited: ActivityRecord | undefined = handedOver ? JSON.parse(handedOver) : undefined
  const form = reactive(edited ? filledIn(edited) : empty())

  const id = edited?.activity_id
  // Corrections use the same key as new activities; `isEdit` and `id` tell them apart, so that an
  // edit leaves the draft of a new activity alone.
  const draft = useDraft(
    'releaseAdd',
    whenChanged(() => form),
    { isEdit, id, guardsEdit: true },
  )
  // Fills the existing object instead of replacing it, because the page and the draft's watcher
  // hold on to this one.
  draft.offer().then((kept) => refill(form, kept))

  const categories = ref<ActivityCategory[]>([])
  const loadCategories = async () =>
    void (categories.value = (await ask('/api/ActivityCate', {}, { tell: 'always' })) ?? [])
  loadCategories().catch(() => {}) // asked for again by whoever chooses one

  async function publish() {
    const [start_time, end_time] = form.datetimerange
    // `begin_time` survives only while the end of the sign-up is untouched: with an end on the
    // 10th and a beginning on the 11th, a new title keeps the 11th, but moving the end to the 12th
    // makes the activity begin then. Nothing is checked here, so a fee that `toFen` can't read has
    // to be caught before `publish` is called.
    const activity = {
      ...signature(),
      cate_id: form.cate_id,
      tittle: form.tittle,
      header: form.path,
      image: addressesOf(form.arrimg),
      content: form.content,
      number: form.number,
      start_time,
      end_time,
      begin_time: (edited?.end_time === end_time && edited.begin_time) || end_time, // people have signed up for that day
      area_id: form.classes.replaceAll('-', ','),
      address: form.address1,
      reality: form.checkvalue ? 0 : toFen(form.reality)!,
    }
    const { tittle, image, address } = activity
    // Looks among the first ten listed activities for one with the same title, pictures, address
    // and start. `unlessFound` asks this after a failed sending, as the activity may exist
    // although its answer was lost.
    const isThere = async () =>
      findIn<Partial<ActivityListItem>>(await listActivities(0, 0, { current_page: 0, page_size: 10 }), {
        tittle,
        image,
        address,
        start_time,
      })
    // Sending an edit twice writes the same values to the same activity, whereas a repeated
    // addition would make a second one, so only that goes through `sendOnce`. `show` is passed on
    // from the record because the form has no field for it.
    const isDone = edited
      ? await submit(
          '/api/activityEdit',
          { ...activity, activity_id: edited.activity_id, show: edited.show },
          { failure: '修改失败' },
        )
      : await sendOnce(deed, () =>
          submit('/api/activityAdd', activity, { failure: '发布失败' }).catch(unlessFound(isThere)),
        )
    // After a failure the draft stays, so that nothing typed is lost before the next try.
    if (isDone) draft.discard()
    return Boolean(isDone)
  }

  // `publish` goes by `edited` and not by `isEdit`, so while `isLost` is true it would add a new
  // activity; a page has to check this first.
  return { form, draft, categories, loadCategories, isLost: isEdit && !edited, publish }
}
