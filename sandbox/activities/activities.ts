/*
 * Decides who may see and who may manage an activity, and answers requests for the list, the
 * detail page and the switch between public and private. The list starts from `publicActivities`,
 * while single activities go through `visibleActivity` or `ownActivity`, which refuse callers
 * without the right. Both kinds of answer are built on `activityRecord`, which turns the stored
 * form into the one sent out. Sign-ups, likes, follows and comments are read from the same world
 * and counted anew for each request.
 */
import { followersOf, isFollowed } from '../account/follows.ts'
import { day, find, now, onePage, refuse, signedIn, sparse, type Domain, type User, type World } from '../domain.ts'
import { farmsOf } from '../farm/farms.ts'
import { regionName } from '../places/regions.ts'
import { commentsOn } from '../posts/comments.ts'
import { isLiked, likesOf } from '../posts/likes.ts'
import { seedActivities } from './activitySeed.ts'
import { joinedBy, participants, placesTaken } from './places.ts'

declare module '../domain.ts' {
  interface World {
    activities: Activity[]
    /** What was deleted: who has collected it still reads its title. */
    goneActivities: Activity[]
  }
}

/**
 * Times are in seconds, on the scale of `now()`, and 0 stands for none in `stop_time`.
 */
export interface Activity {
  activity_id: number
  farm_id: number
  cate_id: number
  tittle: string
  header: string
  /** Addresses joined by commas. */
  image: string
  /**
   * HTML for the page; `content_body` is the plain text.
   */
  content: string
  content_body: string
  play_type: string
  /** Fen for each person; 0 is free. */
  reality: number
  /** Places; 0 means as many as come. */
  number: number
  /** When people can sign up. It begins when that ends. */
  start_time: number
  end_time: number
  begin_time: number
  /** 0 for an activity of one day. */
  stop_time: number
  /** Province, city and district, joined by commas. */
  area_id: string
  address: string
  /** What the fee includes and what it doesn't, as JSON. */
  explain_json: string
  is_excellent: 0 | 1
  is_star: 0 | 1
  create_time: number
  /** Nobody but the organizer sees it before. */
  reviewed_at: number
  /**
   * Hides it from the list and from strangers; the organizer and those with a sure place can still
   * open it.
   */
  is_private: boolean
}

/**
 * Without a `stop_time` it counts as over half a day after it begins: one that starts at 9:00 is
 * over after 21:00.
 */
export const isOver = ({ begin_time, stop_time }: Activity) => (stop_time || begin_time + day / 2) < now()
/**
 * A time still ahead means under review, so an activity becomes visible by the clock alone,
 * without a write.
 */
export const isReviewed = ({ reviewed_at }: Activity) => reviewed_at <= now()
/**
 * The organizer isn't stored on the activity: it is whoever has its farm. Without a signed-in user
 * the answer is false.
 */
export const isOrganizer = (world: World, me: User | undefined, { farm_id }: Activity) =>
  Boolean(me) && farmsOf(world, me!.user_id).some((farm) => farm.farm_id === farm_id)

/** What everybody finds. */
export const publicActivities = (world: World) =>
  world.activities.filter((activity) => isReviewed(activity) && !activity.is_private && !isOver(activity))

export function activityRecord({ reviewed_at: _, is_private, ...activity }: Activity) {
  const regions = activity.area_id.split(',').map((id) => regionName(Number(id)))
  // The Set drops a name that repeats, as when province and city are called the same: 甲, 甲, 乙
  // becomes '甲,乙'.
  return { ...activity, show: is_private ? 0 : 1, area_string: [...new Set(regions)].join(',') }
}

/** The activity that a request names, if its caller may see it. */
export function visibleActivity(world: World, me: User | undefined, id: unknown) {
  // Deleted activities are kept in `goneActivities`, so they aren't found here.
  const activity = find(world.activities, 'activity_id', id, '活动不存在或已删除')
  // `joinedBy` passes over places that are merely held, so an unpaid hold doesn't open a private
  // activity. Whether it is over plays no part: a past one can still be read.
  const isShown = (isReviewed(activity) && !activity.is_private) || joinedBy(world, me?.user_id, activity.activity_id)
  if (!isShown && !isOrganizer(world, me, activity)) throw refuse(400, '活动还没有公开')
  return activity
}

/** The own activity that a request names. */
export function ownActivity(world: World, me: User, id: unknown) {
  const activity = find(world.activities, 'activity_id', id, '活动不存在或已删除')
  if (!isOrganizer(world, me, activity)) throw refuse(403, '只能管理自己农场的活动')
  return activity
}

function detail(world: World, activity: Activity, me?: User) {
  const { activity_id } = activity
  // The last argument decides whether names and phone numbers are in the list.
  const people = participants(world, activity_id, isOrganizer(world, me, activity))
  // Type 4 is an activity among likes, follows and comments. `already` leaves out a place held for
  // the viewer, so that someone who is paying doesn't see their own place as gone.
  const record = {
    ...activityRecord(activity),
    already: placesTaken(world, activity_id, me?.user_id),
    has_join: Number(Boolean(joinedBy(world, me?.user_id, activity_id))),
    join_list: people.length ? people : undefined,
    like: likesOf(world, 4, activity_id).length,
    has_like: Number(isLiked(world, me?.user_id, 4, activity_id)),
    follow: followersOf(world, 4, activity_id).length,
    has_follow: Number(isFollowed(world, me?.user_id, 4, activity_id)),
    comment: commentsOn(world, 4, activity_id).length,
  }
  return sparse(record, 'reality', 'number', 'already', 'like', 'has_like', 'follow', 'has_follow', 'comment')
}

export const activities: Domain = {
  seed: seedActivities,

  services: {
    '/api/bodyContent cate_id=3': ({ world, me, body }) => {
      // A filter that is missing or 0 lets everything through; when both are given, both must fit.
      const isWanted = ({ farm_id }: Activity) =>
        (!body.farm_id || farm_id === Number(body.farm_id)) &&
        (!body.create_id || farmsOf(world, Number(body.create_id)).some((farm) => farm.farm_id === farm_id))
      const found = publicActivities(world).filter(isWanted)
      // Excellent outweighs star: both give 3, excellent alone 2, star alone 1, neither 0.
      const heat = ({ is_excellent, is_star }: Activity) => 2 * is_excellent + is_star
      // Holds functions so that only the chosen order is applied. Sorting in place is fine because
      // `filter` has made a new array; the world keeps its own order.
      const sorted = {
        1: () => found.sort((one, other) => heat(one) - heat(other)),
        2: () => found.sort((one, other) => heat(other) - heat(one)),
        3: () => found.sort((one, other) => one.reality - other.reality),
        4: () => found.sort((one, other) => other.reality - one.reality),
      }[Number(body.sort)]
      // An unknown or missing sort leaves the order of the world. Paging comes after sorting, and
      // places are counted just for the activities on the page.
      return {
        list: onePage(sorted?.() ?? found, body).map((activity) => ({
          ...sparse(activityRecord(activity), 'reality', 'number'),
          already: placesTaken(world, activity.activity_id, me?.user_id),
        })),
      }
    },

    '/api/detailContent type=4': ({ world, me, body }) => ({
      data: detail(world, visibleActivity(world, me, body.object_id), me),
    }),
    '/api/contentLimits type=4': signedIn(({ world, me, body }) => {
      // 0 and '0' make it private, 1 and '1' public; a missing `show` gives NaN and so makes it
      // private as well.
      ownActivity(world, me, body.object_id).is_private = !Number(body.show)
    }),
  },
}
