/*
 * Serves farm news, which are ordinary articles marked with is_trend, and the ingredients they
 * name. Adding and editing both pass through writtenFields(), which checks the form before
 * anything in the world changes. An ingredient must be in world.ingredients before news can use
 * it, so a new one is first sent to MaterialAdd, which answers with its id.
 */
import {
  find,
  newId,
  now,
  onePage,
  picture,
  refuse,
  signedIn,
  type BodyOf,
  type Domain,
  type User,
  type World,
} from '../domain.ts'
import { farmsOf } from '../farm/farms.ts'
import { isPublic, newestFirst, ownArticle, toldArticle } from './articles.ts'

declare module '../domain.ts' {
  interface World {
    /** What farm news was cooked with; everybody may add to it. */
    ingredients: Ingredient[]
  }
}

interface Ingredient {
  material_id: number
  cate_id: number
  name: string
  unit: string
  image: string
}

const categories = '蔬菜 肉禽蛋 粮油 水果 调料'.split(' ').map((name, i) => ({ cate_id: 71 + i, name }))

// Name, unit and sign, by category.
const table = `
番茄 斤 🍅|茄子 根 🍆|玉米 根 🌽|胡萝卜 根 🥕|土豆 斤 🥔|黄瓜 根 🥒|青椒 斤 🫑|白菜 棵 🥬|西兰花 朵 🥦|蘑菇 斤 🍄|大蒜 头 🧄
鸡蛋 个 🥚|鸡 只 🐓|鸭 只 🦆|五花肉 斤 🥩
大米 斤 🍚|面包 个 🍞|花生 斤 🥜
桃子 个 🍑|苹果 个 🍎|葡萄 串 🍇
盐 勺 🧂|蜂蜜 勺 🍯`

const seedIngredients = () =>
  table
    .trim()
    .split('\n')
    .flatMap((line, category) =>
      line.split('|').map((text, i): Ingredient => {
        const [name, unit, sign] = text.split(' ')
        const { cate_id } = categories[category]
        // The id holds category and place: the second entry of the fifth line gets 75 * 1000 + 1 =
        // 75_001. The seeded news in contentSeed.ts rely on these numbers, so new entries go at
        // the end of a line.
        return { material_id: cate_id * 1000 + i, cate_id, name, unit, image: picture(sign) }
      }),
    )

/** What the form for farm news tells. */
function writtenFields(world: World, { image, content, material }: BodyOf<'/api/trendsAdd'>) {
  // The ingredients arrive as JSON text, a list of objects with a material_id; a missing or empty
  // field counts as an empty list.
  const used: { material_id: number }[] = JSON.parse(String(material || '[]'))
  if (!image) throw refuse(400, '图片未添加')
  return {
    image: String(image),
    header: String(image).split(',')[0],
    content: String(content ?? '').slice(0, 2000),
    ingredients: used.map(({ material_id }) => find(world.ingredients, 'material_id', material_id).material_id),
  }
}

/**
 * An author without a farm gets farm_id 0. If writtenFields() throws, nothing has been pushed yet.
 */
function publish(world: World, me: User, body: BodyOf<'/api/trendsAdd'>) {
  const farm = world.farms.find(({ farm_user_id }) => farm_user_id === me.user_id)
  world.articles.push({
    ...writtenFields(world, body),
    article_id: newId(world),
    cate_id: 5,
    create_id: me.user_id,
    farm_id: farm?.farm_id ?? 0,
    tittle: '',
    address: '',
    view: 0,
    far_likes: 0,
    share_count: 0,
    create_time: now(),
    reviewed_at: 0,
    is_trend: true,
  })
}

export const fieldNews: Domain = {
  seed: () => ({ ingredients: seedIngredients() }),

  services: {
    '/api/trendsList': ({ world, me, body }) => {
      if (me && farmsOf(world, me.user_id).length && !body.farm_user_id) throw refuse(400, '缺少农场')
      // Authors also see their own news that isn't public. filter() makes a new array, so the
      // sorting below leaves world.articles in its order.
      const trends = world.articles.filter(
        (article) =>
          article.is_trend &&
          article.create_id === Number(body.create_id) &&
          (isPublic(article) || article.create_id === me?.user_id),
      )
      const list = onePage(trends.sort(newestFirst), body).map((article) => {
        return { ...toldArticle(world, article, me), trends_id: article.article_id }
      })
      return { list }
    },
    '/api/trendsAdd': signedIn(({ world, me, body }) => publish(world, me, body)),
    '/api/trendsEdit': signedIn(({ world, me, body }) => {
      // Both the ownership check and the form check run before Object.assign() writes, so a
      // refused edit changes nothing. A show that is 0 or missing hides the news, since
      // Number(undefined) is NaN and counts as false.
      Object.assign(ownArticle(world, me, body.trends_id), writtenFields(world, body), {
        is_private: !Number(body.show),
      })
    }),

    '/api/MaterialCate': () => categories,
    '/api/MaterialList': ({ world, body }) => ({
      list: onePage(
        world.ingredients.filter(
          ({ cate_id, name }) => cate_id === Number(body.cate_id) && name.includes(String(body.key_word ?? '')),
        ),
        body,
      ),
    }),
    '/api/MaterialAdd': signedIn(({ world, body }) => {
      const { cate_id } = find(categories, 'cate_id', body.cate_id)
      // Trimmed before the check, so a name of blanks alone is refused like an empty one.
      const [name, unit, image] = [body.name, body.unit, body.image].map((text) => String(text ?? '').trim())
      if (!name || !unit || !image) throw refuse(400, '信息未填写完整')
      const material_id = newId(world)
      world.ingredients.push({ material_id, cate_id, name, unit, image })
      return { material_id }
    }),
  },
}
