import { newId, now, refuse, signedIn, type Domain, type User, type World } from '../domain.ts'
import { farmsOf } from '../farm/farms.ts'
import { ownActivity } from './activities.ts'
import { categories } from './categories.ts'

/** How long the operator looks at a new activity, in seconds. */
const review = 60

const text = (value: unknown) => String(value ?? '').trim()

/** What the organizer's form tells; it is checked here too. */
function writtenFields(body: Record<string, unknown>) {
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
  if (!(start_time < end_time)) throw refuse(400, '活动时间不正确')
  if (!Number.isInteger(reality) || reality < 0) throw refuse(400, '活动费用不正确')
  if (content.length > 10_000) throw refuse(400, '活动详情太长了')
  return { ...written, cate_id: category.cate_id, play_type: category.name }
}

function publish(world: World, me: User, body: Record<string, unknown>) {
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

export const activityPublishing: Domain = {
  services: {
    '/api/ActivityCate': () => categories,
    '/api/activityAdd': signedIn(({ world, me, body }) => publish(world, me, body)),
    '/api/activityEdit': signedIn(({ world, me, body }) => {
      const activity = ownActivity(world, me, body.activity_id)
      const written = writtenFields(body)
      // It takes as many days as before, whenever it begins.
      const stop_time = activity.stop_time && activity.stop_time + written.begin_time - activity.begin_time
      Object.assign(activity, written, { stop_time })
    }),
  },
}
