/*
 * Lets people sign up for activities, lets organizers write to them, and lists activities for both
 * sides. A free sign-up gets its place at once; a paid one holds a place while payment is pending,
 * and the final place and the farm's earnings follow in `onPaid`. Lists and their counters both
 * come from `activitiesOf`, so they follow the same rules.
 */
import { prepay } from '../account/payments.ts'
import { notify } from '../chat/messages.ts'
import { find, now, onePage, refuse, signedIn, type Domain, type World } from '../domain.ts'
import { payFarm } from '../farm/earnings.ts'
import {
  activityRecord,
  isOrganizer,
  isOver,
  isReviewed,
  ownActivity,
  visibleActivity,
  type Activity,
} from './activities.ts'
import { checkRoom, givePlace, holdPlace, joinedBy, placesTaken } from './places.ts'

/** How long people may take to pay, in seconds. */
const timeToPay = 15 * 60

/** 1 under review, 2 with participants or joined, 3 over; 0 all of somebody's activities. */
function activitiesOf(world: World, user_id: number, customer: number, type: number) {
  const me = find(world.users, 'user_id', user_id)
  const isJoined = ({ activity_id }: Activity) => Boolean(joinedBy(world, user_id, activity_id))
  // With `customer` set, own activities don't count as own, which leaves just the joined ones and
  // makes type 1 empty.
  const isOwn = (activity: Activity) => !customer && isOrganizer(world, me, activity)
  // An unknown type finds no test here, and the optional call below then lets nothing through.
  const fits = {
    0: () => true,
    1: (activity: Activity) => isOwn(activity) && !isReviewed(activity),
    2: (activity: Activity) => isJoined(activity) || placesTaken(world, activity.activity_id) > 0,
    3: isOver,
  }[type]
  // `filter` makes a new array, so sorting it newest first doesn't reorder the world's own list.
  return world.activities
    .filter((activity) => (isOwn(activity) || isJoined(activity)) && fits?.(activity))
    .sort((one, other) => other.create_time - one.create_time)
}

export const signUps: Domain = {
  services: {
    '/api/joinActivity': signedIn(({ world, me, body }) => {
      const activity = visibleActivity(world, me, body.activity_id)
      const { activity_id, reality, farm_id, tittle } = activity
      const { user_id } = me
      checkRoom(world, activity, user_id)
      // The buyer's page sends back the fee it showed. If that was 2000 and the organizer has
      // since set 2500, nobody is charged an amount they haven't seen.
      if (Number(body.reality) !== reality) throw refuse(400, '活动费用有变化，请看过新的费用再报名')
      const name = String(body.name ?? '').trim()
      const mobile = String(body.mobile ?? '')
      if (!name || !/^1\d{10}$/.test(mobile)) throw refuse(400, '请填写姓名和手机号')
      const signUp = { activity_id, user_id, name, mobile, create_time: now(), paid: reality, held_until: 0 }
      if (!reality) {
        givePlace(world, signUp)
        return {}
      }
      // The held copy carries the deadline, while `signUp` keeps `held_until: 0` for the final
      // place given after payment.
      const onCancelled = holdPlace(world, { ...signUp, held_until: now() + timeToPay })
      const payment = prepay(world, {
        amount: reality,
        title: tittle,
        onPaid() {
          // Room is checked again because time has passed since the hold; a refusal here stops
          // before the place is given or the farm credited.
          checkRoom(world, activity, user_id)
          givePlace(world, signUp)
          payFarm(world, farm_id, 'activities', reality, '活动报名')
        },
        onCancelled,
      })
      return { payment: payment.app }
    }),

    '/api/activityMessageAdd': signedIn(({ world, me, body }) => {
      const { activity_id, tittle } = ownActivity(world, me, body.activity_id)
      const content = String(body.content ?? '').trim()
      // A missing list becomes `[0]`, not an empty one, so it still has to pass the check of
      // participants below.
      const people = String(body.user_list ?? '')
        .split(',')
        .map(Number)
      if (!content) throw refuse(400, '请先写点什么')
      // Everyone is checked before the first message goes out, so one stranger in the list means
      // nobody is notified.
      if (!people.every((id) => joinedBy(world, id, activity_id))) throw refuse(403, '只能给报名的人发消息')
      for (const user_id of people) notify(world, { user_id, type: 5, object_id: activity_id, tittle, content })
    }),

    '/api/activityList': signedIn(({ world, me, body }) => {
      const found = (type: number) => activitiesOf(world, me.user_id, Number(body.customer ?? 0), type)
      if (body.type === undefined) {
        const [all, examine, join, ending] = [0, 1, 2, 3].map((type) => found(type).length)
        return { all, examine, join, ending }
      }
      // The order matters: review comes before being over. State 2 means that the viewer has
      // joined, so an organizer's own activity with participants shows 0 here although type 2
      // lists it.
      const stateOf = (activity: Activity) => {
        if (!isReviewed(activity)) return 1
        if (isOver(activity)) return 3
        return joinedBy(world, me.user_id, activity.activity_id) ? 2 : 0
      }
      const list = onePage(found(Number(body.type)), body)
      return { list: list.map((activity) => ({ ...activityRecord(activity), cate: stateOf(activity) })) }
    }),
  },
}
