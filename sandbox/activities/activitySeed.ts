/*
 * Builds the activities and their sign-ups from a text table, with dates relative to now so that
 * some always lie ahead. Each row becomes one activity, and the same pass fills `signUps` as a
 * side effect. The users and farms must already be in the world, since rows refer to farms by id
 * and guests are taken from the users.
 */
import { atHour, chance, day, now, type World } from '../domain.ts'
import type { Activity } from './activities.ts'
import { categories } from './categories.ts'
import type { SignUp } from './places.ts'

// Farm, title, what there is to do, kind, fee in yuan, places, days from now, days that it lasts; how many have signed up.
const activityTable = `
201|丰收节农耕体验|割稻子、打谷子，中午吃新米饭|亲子农耕|68|30|3|0|14
201|稻田写生半日|带画具来，茶水管够|艺术采风|0|0|6|0|5
202|清晨摘菜，现摘现带走|五种当季蔬菜，每家一篮|采摘|39|20|2|0|7
203|做一次采茶人|上山采茶，看老师傅炒一锅|研学|128|12|9|1|3
205|桃园开放日|入园免费，摘下的按斤算|采摘|0|0|4|2|22
205|果酱小课堂|两小时学会三种果酱|手作|88|16|11|0|4
206|夏夜钓小龙虾|竿子和饵都准备好了|亲子|59|24|5|0|6
207|开秧门，一起插第一行秧|管住管饭，雨靴自带|农耕|199|40|20|2|9
209|周末农场营|住帐篷、喂小羊、看星星|露营|268|18|10|1|8
210|跟蜂农去摇蜜|穿防护服，安全第一|研学|98|10|8|0|2
211|开缸节|尝三年的酱，学拌一碗面|美食|0|50|14|0|11
204|竹林捡蛋比赛|捡到多少带走多少|亲子|45|8|7|0|8
201|稻草人大赛|每家扎一个，冠军的站到秋收|亲子手作|20|40|12|0|1
201|夜观青蛙|带上手电，听完再睡|自然课|35|15|15|0|0
201|石磨米浆，自己蒸米糕|磨、滤、蒸，趁热吃|美食|58|20|17|0|19
201|稻田长跑|五公里，终点有新米粥|运动|0|100|24|0|16
201|晒秋周|翻晒稻谷，学编草绳，随到随走|农耕|30|60|-1|5|12
201|挖春笋|带一把小锄头，挖到的都归您|采摘|25|20|-20|0|6
201|跟着老匠人编竹篮|材料备好了，一下午编一只|手作|78|12|26|0|0
201|老邻居聚餐|自家人吃顿饭，不对外|美食|0|16|9|0|3`

/**
 * Ids count up from 41_001 by row, so these are rows 19 and 20. A row put in before them shifts
 * the ids, and these constants and `joined` would mean other activities.
 */
const underReview = 41_019
const hidden = 41_020
/** What 林晓雨 has joined. */
const joined = [41_002, 41_003]

const notes = JSON.stringify([
  {
    title: '费用包含',
    arr: [
      { name: '材料', content: '工具和材料都备好' },
      { name: '餐饮', content: '一顿农家饭' },
    ],
  },
  { title: '费用自理', arr: [{ name: '交通', content: '往返农场的路费' }] },
])

export function seedActivities(world: World) {
  const [buyer] = world.users
  const luck = chance('activities')
  const signUps: SignUp[] = []
  const activities = activityTable
    .trim()
    .split('\n')
    .map((line, i): Activity => {
      const [farm, tittle, content_body, play_type, fee, places, start, days, people] = line.split('|')
      // The `!` rests on every farm id in the table existing in `world.farms`; a wrong one fails
      // right here.
      const { farm_id, district_id, address } = world.farms.find(({ farm_id }) => farm_id === Number(farm))!
      const activity_id = 41_001 + i
      const begin_time = atHour(9, Number(start))
      // Later rows are older: the first was created 30 days ago, the last 49.
      const create_time = now() - (30 + i) * day
      // Skips at least the first three users, so the buyer, who is the first, is never drawn and
      // can't be there twice after the push below. When the users run out, there are fewer guests
      // than the table says.
      const guests = world.users
        .slice(3 + luck(15))
        .slice(0, Number(people))
        .map(({ user_id }) => user_id)
      if (joined.includes(activity_id)) guests.push(buyer.user_id)
      // Sign-ups are five hours apart: the first comes 5 hours after creation, the fourteenth 70.
      for (const [n, user_id] of guests.entries()) {
        const { user_name: name, mobile } = world.users.find((user) => user.user_id === user_id)!
        signUps.push({
          activity_id,
          user_id,
          name,
          mobile,
          create_time: create_time + (n + 1) * 5 * 3600,
          paid: Number(fee) * 100,
          held_until: 0,
        })
      }
      // The area comes from the digits of the district: 330106 gives 330000, 330100 and 330106.
      // `Number(days) &&` leaves 0 for a single day; otherwise the end is at 17:00, so one day
      // from 9:00 ends the next afternoon. Images number one to five, and the first is the header.
      return {
        activity_id,
        farm_id,
        cate_id: categories.find(({ name }) => name === play_type)!.cate_id,
        tittle,
        header: `/images/scene/activity-${i}.svg`,
        image: [0, 1, 2, 3, 4]
          .slice(0, 1 + (i % 5))
          .map((n) => `/images/scene/activity-${i}${n ? `-${n}` : ''}.svg`)
          .join(','),
        content: `<p>${content_body}。请提前十分钟到，雨天改期会打电话通知。</p>`,
        content_body,
        play_type,
        reality: Number(fee) * 100,
        number: Number(places),
        start_time: create_time,
        end_time: begin_time,
        begin_time,
        stop_time: Number(days) && begin_time + Number(days) * day + 8 * 3600,
        area_id: [district_id - (district_id % 10_000), district_id - (district_id % 100), district_id].join(','),
        address,
        explain_json: i % 3 ? '0' : notes,
        is_excellent: i % 3 ? 0 : 1,
        is_star: i % 4 ? 0 : 1,
        create_time,
        reviewed_at: activity_id === underReview ? now() + 365 * day : 0,
        is_private: activity_id === hidden,
      }
    })
  // A copy of the first activity under its own id, kept out of `activities` and without sign-ups.
  const goneActivities = [{ ...activities[0], activity_id: 41_901, tittle: '去年的丰收节' }]
  return { activities, goneActivities, signUps }
}
