/*
 * Publishes, edits and withdraws a farm's activities. Adding and editing both pass the form
 * through `writtenFields`, which throws before anything is stored, so a refused form leaves the
 * world as it was. A withdrawn activity moves from `world.activities` to `world.goneActivities`,
 * and if it isn't over yet, `callOff` returns the fees and tells the people who signed up.
 */
import { changeWallet } from '../account/wallet.ts'
import { notify } from '../chat/messages.ts'
import { find, newId, now, refuse, signedIn, type BodyOf, type Domain, type User, type World } from '../domain.ts'
import { payFarm } from '../farm/earnings.ts'
import { farmsOf } from '../farm/farms.ts'
import { isOver, ownActivity, type Activity } from './activities.ts'
import { categories } from './categories.ts'
import { takeSignUps } from './places.ts'

/** How long the operator looks at a new activity, in seconds. */
const review = 60

const text = (value: unknown) => String(value ?? '').trim()

/** What the organizer's form tells; it is checked here too. */
function writtenFields(body: BodyOf<'/api/activityAdd'>) {
  // An unreadable `cate_id` becomes NaN, which equals no id, so it ends in the same refusal as an
  // empty field.
  const category = categories.find(({ cate_id }) => cate_id === Number(body.cate_id))
  const content = text(body.content)
  const written = {
    tittle: text(body.tittle),
    header: text(body.header),
    image: text(body.image),
    content,
    content_body: content.replace(/<[^>]+>|&nbsp;/g, ''),
    number: Number(body.number) || 0,
    start_time: Number(body.start_time),
    end_time: Number(body.end_time),
    begin_time: Number(body.begin_time),
    area_id: text(body.area_id),
    address: text(body.address),
    reality: Number(body.reality),
  }
  const { tittle, header, image, area_id, address, start_time, end_time, reality } = written
  if (![tittle, header, image, content, area_id, address].every(Boolean) || !category)
    throw refuse(400, '信息未填写完整')
  // Written as a negation so that NaN from a missing time is refused too; equal times fail as
  // well.
  if (!(start_time < end_time)) throw refuse(400, '活动时间不正确')
  // The fee is in hundredths of a yuan, so it must be whole; 0 makes the activity free.
  if (!Number.isInteger(reality) || reality < 0) throw refuse(400, '活动费用不正确')
  if (content.length > 10_000) throw refuse(400, '活动详情太长了')
  return { ...written, cate_id: category.cate_id, play_type: category.name }
}

function publish(world: World, me: User, body: BodyOf<'/api/activityAdd'>) {
  const [farm] = farmsOf(world, me.user_id)
  if (!farm) throw refuse(403, '只有农场可以发布活动')
  world.activities.push({
    ...writtenFields(body),
    activity_id: newId(world),
    farm_id: farm.farm_id,
    stop_time: 0,
    explain_json: '0',
    is_excellent: 0,
    is_star: 0,
    create_time: now(),
    reviewed_at: now() + review,
    is_private: false,
  })
}

/** Who has signed up for what won't take place hears of it, and has the fee back. */
function callOff(world: World, { activity_id, farm_id, tittle }: Activity) {
  for (const { user_id, paid } of takeSignUps(world, activity_id)) {
    // The negative amount takes back what `joinActivity` credited to the farm. For a free sign-up
    // `paid` is 0, and the message leaves out the refund; 2500 reads as 25.00元.
    payFarm(world, farm_id, 'activities', -paid, '活动退款')
    changeWallet(world, find(world.users, 'user_id', user_id), '活动退款', { money: paid })
    const refund = paid ? `，报名费${(paid / 100).toFixed(2)}元已退回您的钱包` : ''
    const content = `您报名的“${tittle}”已被主办方取消${refund}`
    notify(world, { user_id, type: 5, object_id: activity_id, tittle: '活动取消', content })
  }
}

export const activityPublishing: Domain = {
  services: {
    '/api/ActivityCate': () => categories,
    '/api/activityAdd': signedIn(({ world, me, body }) => publish(world, me, body)),
    '/api/activityEdit': signedIn(({ world, me, body }) => {
      const activity = ownActivity(world, me, body.activity_id)
      const written = writtenFields(body)
      // It takes as many days as before, whenever it begins.
      const stop_time = activity.stop_time && activity.stop_time + written.begin_time - activity.begin_time
      // `stop_time` is worked out before this line because it needs the old `begin_time`. With
      // begin 1000 and stop 4600, a new begin of 2000 gives 5600, while 0 stays 0. `reviewed_at`
      // isn't among the written fields, so an edit starts no new review.
      Object.assign(activity, written, { stop_time })
    }),
    '/api/contentDeleted type=4': signedIn(({ world, me, body }) => {
      const gone = ownActivity(world, me, body.object_id)
      world.activities = world.activities.filter((activity) => activity !== gone)
      world.goneActivities.push(gone)
      if (!isOver(gone)) callOff(world, gone)
    }),
  },
}
