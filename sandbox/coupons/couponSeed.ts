/*
 * Turns a small text table into the coupons of a new world and the copies that people hold of
 * them. Each line gives one coupon, whose marks decide its stock, its end, its withdrawal and the
 * buyer's copy. Times count from `now()`, so the mix of running and ended coupons is the same
 * whenever a world begins. Goods must be there first, because marks are compared with their names.
 */
import { day, find, now, startOfDay, type World } from '../domain.ts'
import type { Coupon, CouponUser } from './coupons.ts'

// Farm, yuan off, from how many yuan on (0 for any amount), title, and what is special about it. "有" lies in the
// buyer's pocket, "用过" and "过期" did. A name of goods limits it to them.
const table = `
201 15 100 新米尝鲜券 有
201 5 0 老朋友见面礼 有
201 40 300 囤粮券 有
201 8 50 稻田鸭蛋券 稻田鸭蛋
202 3 0 清晨鲜菜券
202 10 59 一周菜篮券 有
202 6 39 踏青券 截止
203 10 40 绿茶品鉴券 有 高山绿茶
203 20 120 春茶上新券
204 12 88 竹林鸡汤券 有
204 5 30 初生蛋券 收回
205 6 0 摘桃券 领完
205 8 49 四季鲜果券 有
206 5 30 河鲜到家券
206 10 0 开塘券 用过
207 20 150 黑土新粮券 有
207 10 99 稻花香券 过期
208 15 100 山货年货券 有
209 6 39 周末采摘券 有
209 4 0 亲子农场券 过期
210 10 80 荆条花蜜券 有
211 5 35 老缸酱菜券 有
211 3 0 下饭券 用过
212 5 25 阳台种菜券 有`

export function seedCoupons({ users, goods }: World) {
  const [buyer, , , ...others] = users // the newcomer, who is third, has nothing yet
  const coupons: Coupon[] = []
  const couponUsers: CouponUser[] = []
  // A copy lasts to the final second of the 30th day after its start: taken 3 days ago it has 27
  // days to go, taken 36 days ago it ended 6 days ago.
  const hold = (coupon_id: number, user_id: number, since: number, status: 1 | 2 = 1) =>
    couponUsers.push({
      coupon_user_id: 8501 + couponUsers.length,
      coupon_id,
      user_id,
      start_time: now() - since * day,
      end_time: startOfDay(now() + (30 - since) * day) + day - 1,
      status,
    })

  for (const line of table.trim().split('\n')) {
    // Single spaces part the fields, so neither a title nor a name of goods may contain one.
    const [farm, off, from, title, ...marks] = line.split(' ')
    const is = (mark: string) => marks.includes(mark)
    const only = marks.filter((mark) => goods.some(({ name }) => name === mark))
    const coupon_id = 8001 + coupons.length
    coupons.push({
      coupon_id,
      farm_id: Number(farm),
      type: from === '0' ? 2 : 1,
      title,
      discount: Number(off) * 100,
      limit_type: from === '0' ? 1 : 2,
      limit: Number(from) * 100,
      scope: only.length ? 2 : 1,
      goods_ids: only.map((name) => find(goods, 'name', name).goods_id),
      validity_start: now() - 40 * day,
      validity_end: now() + 60 * day,
      validity_time: 30 * day,
      total: 200,
      stock: is('领完') ? 0 : 120,
      end_time: is('截止') ? now() - day : now() + 45 * day,
      is_withdrawn: is('收回'),
    })
    // The new coupon is already counted in `length`, so each coupon's window of up to twelve
    // holders begins one person later than the last. They took their copies 12 days ago down to 1.
    others.slice(coupons.length, coupons.length + 12).forEach(({ user_id }, i) => hold(coupon_id, user_id, 12 - i))
    if (is('有')) hold(coupon_id, buyer.user_id, 3)
    if (is('用过')) hold(coupon_id, buyer.user_id, 9, 2)
    if (is('过期')) hold(coupon_id, buyer.user_id, 36)
  }
  return { coupons, couponUsers }
}
