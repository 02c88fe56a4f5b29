import { day, now, onePage, type Domain } from '../domain.ts'

declare module '../domain.ts' {
  interface World {
    projects: Project[]
  }
}

/** Land that people rent for a season: the farm tills it for them and sends what grows there. */
export interface Project {
  project_id: number
  farm_id: number
  name: string
  header: string
  info_string: string
  /** Fen for a plot. */
  price: number
  operate_start: number
  operate_end: number
}

// Farm, name, yuan for a plot, days until it starts and that it lasts, introduction.
const table = `
201|稻鸭共养水稻田|680|-40|150|一块地约一分，秋天收六十斤新米。插秧和收割都可以来，平时由我们照看，每周发照片。
202|阿婆的包月菜地|360|-10|90|二十平方米，种什么您来定。每周五采摘，周六上午送到家。
203|老川茶茶树认养|1280|-60|300|认养十棵老茶树，明前采一次、谷雨采一次，炒好了寄给您，约一斤半干茶。
204|竹林跑山鸡认养|520|-20|180|四只小鸡戴上您的脚环，在竹林里养足一百八十天，鸡蛋每月寄一次。
205|一棵水蜜桃树|398|-70|160|一棵挂果八年的桃树，保底三十斤，多出来的也归您。
207|五常稻花香一亩田|4800|-30|170|一整亩黑土地，收成约六百斤米，分四次寄，随吃随磨。
209|亲子红薯地|199|5|140|孩子自己栽、自己挖的十五平方米沙地，工具和秧苗都备好了。
210|荆条花蜂箱|880|-15|120|一箱中蜂，荆条花开后摇蜜，保底十斤，附蜂箱照片。
211|二荆条辣椒地|320|-25|130|地里的辣椒晒干后，可以留在酱园做成您自己的一缸豆瓣。
201|甜糯玉米小地块|168|10|85|三十平方米，一季约一百根，熟了就摘，当天发走。
205|蜜橘采摘树|288|-90|260|两棵十年的青皮蜜橘，十月起随时来摘，来不了我们代摘代寄。
202|冬储萝卜地|148|20|100|霜打过的萝卜最甜。收成约一百斤，可以分给邻居。
208|椴木木耳棒|260|-35|200|五十根椴木，在林下出三茬耳，晒干寄到约四斤。
214|一棵猕猴桃藤|228|-60|190|十月下果，保底二十斤，软了才甜，附催熟说明。`

export const projects: Domain = {
  seed: () => ({
    projects: table
      .trim()
      .split('\n')
      .map((line, i) => {
        const [farm, name, price, start, days, info_string] = line.split('|')
        const operate_start = now() + Number(start) * day
        return {
          project_id: 5101 + i,
          farm_id: Number(farm),
          name,
          header: `/images/scene/project-${i}.svg`,
          info_string,
          price: Number(price) * 100,
          operate_start,
          operate_end: operate_start + Number(days) * day,
        }
      }),
  }),

  services: {
    '/api/porjectList': ({ world, body }) => {
      const key_word = String(body.key_word ?? '')
      return {
        list: onePage(
          world.projects.filter(({ name }) => name.includes(key_word)),
          body,
        ),
      }
    },
  },
}
