/*
 * Checks that forms neither lose what was written nor send it twice. The tables describe filled-in
 * forms, which `openAgain` puts on the screen as if their page had kept them, and `openForm` first
 * takes each through failures that leave no doubt. The tests then lose the request or only its
 * answer, and compare two things: how often the text stands in the sandbox's `world`, and whether
 * it still stands in the fields. Further tests cover signing in again, half-written messages, and
 * whether each tip belongs to a field on the page.
 */
import { expect, it, onTestFinished, vi } from 'vitest'
import { page } from 'vitest/browser'
import {
  back,
  getStore,
  hideToast,
  open,
  openAgain,
  openPages,
  setStore,
  transport,
  type Address,
  type Query,
  type Stored,
} from '@/host'
import { openApp, reopenApp, see } from '@/testing'
import { findField, judge } from '@/utils/forms'
import type { Hero } from '../../sandbox/account/people'
import type { World } from '../../sandbox/domain'
import { emptyForm as emptyGoods } from './farmGoods/application'
import { emptyForm as emptyProject } from './farmProjects/application'

/**
 * Marks everything that a test writes. It must occur nowhere in the sandbox beforehand, since
 * `arrived` counts it in all the records.
 */
const words = '新写的'
const image = '/static/logo.png'
const picture = { onlinePath: image, localPath: image, resourceType: 'image' }
const mobile = '13800001001'
const stars = { star: 5, environment: 5, taste: 5, service: 5 }
const item = { item_id: 900_048, goods_name: '', goods_sku_name: '', goods_sku_image: image }
const review = {
  item,
  order_star: 5,
  logistics_star: 5,
  service_start: 5,
  content: words,
  isAnonymous: false,
  pictures: [picture],
}
const participant = { activity_id: 41_001, user_id: 1016, create_time: 1, user: { user_name: '唐采薇', header: '' } }
/**
 * In seconds, and a day ahead, so an activity that begins then is in the future whenever the tests
 * run.
 */
const day = Math.floor(Date.now() / 1000) + 86_400
/**
 * The name is left to the row that uses it. With one picture for five places, `send` makes
 * "/static/logo.png,,,," of the list; `reserve` 1 lets the two hours go along instead of 0.
 */
const dish = {
  coverList: [picture],
  cate_id: 1,
  material: '米',
  type_id: 40_001,
  price: '8',
  number: '9',
  reserve: 1,
  reserve_time: '2',
}
const applicant = { name: words, mobile, idcard: '510184198801011236' }
const place = { address: '', address_ids: '510000,510100,510184', address_text: '崇州市', address_detail: '1号' }
/**
 * Gives a draft as it lies in the storage, under its key and, if it is about one thing among
 * several, that thing's id: 'activityMessage' about '41001' lies under "activityMessage 41001".
 * The id has to match the one in `participant`, or the page would not find the draft.
 */
const draft = (key: keyof Stored, filled: object, about = '') => {
  const place = about ? `${key} ${about}` : key
  return { [place]: { filled, place, isOwn: false } }
}

/**
 * `it.each` spreads a row into arguments in this order, and the first one fills the %s in the
 * test's title.
 */
type Form = [
  what: string,
  who: Hero,
  address: Address | `${Address}?${string}`,
  /** What its user has filled in, as the page keeps it. */
  held: object,
  button: string,
  service: string,
]

/** The app can look whether these have arrived. */
const traced: Form[] = [
  [
    'a review of goods',
    'buyer',
    '/package3/pages/order/evaluate/evaluate',
    { order: { group_id: 900_046, goodsOrderItem: [item] }, reviews: [review] },
    '确认发布',
    '/api/ma/goodsOrder/item/commentByGroup',
  ],
  [
    'a review of a restaurant',
    'buyer',
    '/package1/pages/postCom/postCom?farmId=202&order_id=900213',
    { form: { stars, content: words, isAnonymous: false, image: '' } },
    '确认发布',
    '/api/cateringCommentAdd',
  ],
  [
    'a post',
    'buyer',
    '/package3/pages/community/postEssay',
    draft('newsDraft', { formData: { tittle: words, address: '' }, arrimg1: [picture], content1: '正文' }),
    '确认发布',
    '/api/artAdd',
  ],
  [
    'an address',
    'buyer',
    '/package2/pages/edit/editdie',
    {
      form: {
        name: words,
        mobile,
        region: { path: '510000-510100-510184', names: ['四川省', '成都市', '崇州市'] },
        address: '1号',
        default: 0,
        coordinate: [103.6, 30.6],
      },
    },
    '保存',
    '/api/addressAdd',
  ],
  [
    'an area',
    'farmer',
    '/monitoring/pages/areaSet/areaSet',
    { form: { name: words, longitude: '103.6', latitude: '30.6' } },
    '确定',
    '/api/groupAdd',
  ],
  [
    'a device',
    'farmer',
    '/monitoring/pages/facilityDetail/facilityDetail',
    { form: { name: words, group_id: 65_001, type: 1, device_sn: 'SN1' } },
    '绑定设备',
    '/api/deviceAdd',
  ],
  [
    'a group of dishes',
    'farmer',
    '/manager/pages/canteen/group/group',
    { adding: true, name: words },
    '确认',
    '/api/cateringTypeAdd',
  ],
  [
    'a kind of tables',
    'farmer',
    '/manager/pages/canteen/diningTable/diningTable',
    { adding: true, table: { name: words, min: '1', max: '4', number: '2' } },
    '确认',
    '/api/cateringTableAdd',
  ],
  [
    'a category of the account book',
    'farmer',
    '/accountBook/pages/addClassify/addClassify?account_id=78001&cate=0&parent_id=80001&type_id=80001',
    { form: { name: words, image } },
    '保存',
    '/api/entryAdd',
  ],
  [
    'an ingredient',
    'farmer',
    '/package2/pages/create/trends/food/add',
    { food: { name: words, unit: '斤', image, cate_id: 71 } },
    '确认添加',
    '/api/MaterialAdd',
  ],
]

/** Only their users can, in these records if there are any; or the app, where a list shows what has arrived. */
const untraced: [...Form, records?: string, isListed?: true][] = [
  [
    'feedback',
    'buyer',
    '/package1/pages/feedback/feedback',
    { form: { type: 0, content: words, mobile, image: '' } },
    '提交',
    '/api/feedback',
  ],
  [
    'a message to whoever takes part',
    'farmer',
    '/pages/particulars/participant/participant',
    {
      joinList: JSON.stringify([participant]),
      ticked: [1016],
      isWriting: true,
      ...draft('activityMessage', { written: { 1016: words } }, '41001'),
    },
    '发送',
    '/api/activityMessageAdd',
  ],
  [
    'an activity',
    'farmer',
    '/package2/pages/activity/release/release',
    draft('releaseAdd', {
      arrimg: [picture],
      tittle: words,
      datetimerange: [day, day * 2],
      number: '',
      classes: '510000-510100-510184',
      address1: '1号',
      content: '<p>来</p>',
      path: image,
      cate_id: 1,
      checkvalue: true,
      reality: '',
    }),
    '发布',
    '/api/activityAdd',
    '我的活动',
    true,
  ],
  [
    'farm news',
    'farmer',
    '/package2/pages/create/trends/trends',
    draft('trendsAdd', { arrimg: image, content: words, gerlist: [] }),
    '发布',
    '/api/trendsAdd',
    '我的作品',
    true,
  ],
  [
    'an article',
    'farmer',
    '/package2/pages/create/imagetext/imagetext',
    draft('articleAdd', {
      arrimg: image,
      tittle: words,
      content: '<p>来</p>',
      address: '1号',
      index: 0,
      arrid: 1,
      path: image,
    }),
    '发布',
    '/api/articleAdd',
    '我的作品',
    true,
  ],
  [
    'a video',
    'farmer',
    '/package2/pages/create/video/video',
    draft('videoAdd', { src: '/media/field.mp4', header: image, duration: 8, height: 360, width: 640, tittle: words }),
    '发布',
    '/api/articleAdd',
    '我的作品',
    true,
  ],
  [
    'goods for the platform',
    'farmer',
    '/package2/pages/project/publishproduct/publishproduct',
    {
      region: '510000-510100-510184',
      project: { project_id: 5101 },
      ...draft('goodsAlly', {
        arrimg: [picture],
        price: '8',
        index: 0,
        checked: true,
        content: '好米',
        goods_name: words,
        unit: '斤',
        sale: '5',
        transport: '0',
        isRelevancy: true,
        classes: '510000-510100-510184',
      }),
    },
    '申请发布',
    '/api/goodsAlly',
    '申请记录',
    true,
  ],
  [
    'a dish',
    'farmer',
    '/manager/pages/canteen/uploadMenu/uploadMenu',
    draft('menuDraft', { ...dish, name: words }),
    '提交申请',
    '/api/cateringAdd',
    '餐厅管理',
  ],
  [
    'the number of a parcel',
    'buyer',
    '/package3/pages/mimelist/aftersales/oddnumbers/oddnumbers',
    { line: { order_id: 1, detail_id: 900_115, address_id: 1, address_info: { address_id: 1 } }, number: words },
    '提交',
    '/api/orderLogisticsCustomer',
    '售后/退款',
  ],
  [
    'an application to settle in',
    'newcomer',
    '/package2/pages/settled/settled',
    { isOpen: true, agreed: true, ...draft('settlingForm', { applicant, place }) },
    '提交申请',
    '/api/cooperateAdd',
    '入驻进度',
  ],
  [
    'an account book',
    'buyer',
    '/accountBook/pages/addBook/addBook',
    { form: { name: words, color: 0, type_id: 1 } },
    '提交信息',
    '/api/createAccount',
    '账本管理',
  ],
]

/**
 * Exact, because some names are the beginning of others, such as 提交 and 提交申请.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true })
/**
 * `query` looks once and gives null instead of waiting, so a test can also poll until the question
 * is gone.
 */
const doubt = () => page.getByRole('dialog').filter({ hasText: '可能已经提交' }).query()
/**
 * Joins the values of all fields on the page by commas; the area's form gives "新写的,103.6,30.6".
 * Text in an editor that is neither input nor textarea doesn't count.
 */
const written = () => Array.from(document.querySelectorAll('input, textarea'), (field) => (field as any).value).join()
/**
 * Splitting at the word gives one piece more than there are occurrences. A record that holds the
 * word twice therefore counts as 2.
 */
const arrived = (world: World) => JSON.stringify(world).split(words).length - 1
/** The keyboard's own key sends a form, too, also while a word lies over it that takes the taps. */
function pressEnter(send: string) {
  ;(button(send).query() as HTMLElement | null)?.click()
  // Comes back in the same step as the click, so a poll on this function presses again and again
  // until the fields are empty. Each press is another chance for the form to be sent twice. Once
  // the page has gone there is no button, and nothing is pressed.
  return written()
}
/** Waits without the time that the app takes. */
const soon = (check: () => unknown) => expect.poll(() => vi.advanceTimersByTimeAsync(500).then(check))

/** Speaks of a whole form, or of a picture that stands in it. */
const isGeneral = (tip: string) => /完整$|完整!|未填写|同意|上传中|没有上传成功/.test(tip)
/** Hears all that forms ask for, whether it is missing or not; gives the tips whose field isn't on the page. */
function hearTips(judged = judge.firstBroken) {
  // Maps each tip to whether its field was found. A tip that is judged again replaces its earlier
  // result.
  const heard = new Map<string, boolean>()
  // `judged` got its default before this line replaces the method. Read later, it would be the
  // mock itself and call itself without end.
  const judging = vi.spyOn(judge, 'firstBroken').mockImplementation((checks) => {
    for (const [, tip, look] of checks) heard.set(tip, isGeneral(tip) || Boolean(findField(tip, look)))
    return judged(checks)
  })
  // Registered with the test, so that the real method is back even if the test fails.
  onTestFinished(() => judging.mockRestore())
  // `lost` is worked out when it is called, so it covers all checks made up to then.
  return { heard, lost: () => [...heard.keys()].filter((tip) => !heard.get(tip)) }
}

/** Opens a form that is filled in, and lets it fail where nobody doubts that nothing was sent. */
async function openForm([, as, address, held, send, service]: Form) {
  // Begins on a page without a form; `openAgain` then brings up the form with its held state.
  const sandbox = openApp('/agreement/pages/question/question', { as })
  openAgain(address, held as Record<string, unknown>)
  await expect.element(button(send)).toBeEnabled()
  let refuse: (() => void) | undefined
  const refusal = {
    code: 400,
    message: '现在不行',
    // A getter, so the promise is made only when the sandbox reads the delay for a request.
    // `refuse` is thus set exactly when a request has come in, and the answer waits until the test
    // calls it.
    get delay() {
      return new Promise<void>((resolve) => (refuse = resolve))
    },
  }
  sandbox.answer(service, refusal, { times: 1 })
  // Has to listen before the first tap, because that is when the form judges its fields.
  const { lost } = hearTips()
  await button(send).click()
  await expect.poll(() => refuse).toBeTruthy()
  expect(lost()).toEqual([])
  // Goes back while the request is still under way. The form has to stay, for its user must see
  // the refusal and be able to send again, as the next tap does.
  history.back()
  await new Promise((resolve) => addEventListener('popstate', resolve, { once: true }))
  refuse!()
  await see('现在不行')
  const { isOnline } = transport
  // With the phone offline a lost request is no riddle: the form gives the plain tip about the
  // network and doesn't ask whether something arrived.
  transport.isOnline = () => false
  sandbox.answer(service, { lost: true }, { times: 1 })
  await button(send).click()
  await see('没有网络，请连上网络后再试')
  transport.isOnline = isOnline
  // After both failures the server has nothing, and the form still holds the text.
  expect([arrived(sandbox.world), written()]).toEqual([0, expect.stringContaining(words)])
  return sandbox
}

it.each(traced)('sends %s once, whatever gets lost', async (...form) => {
  const { world, answer } = await openForm(form)
  const [, , , , send, service] = form
  // Only these two are faked. The clock and all other timing stay real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] })
  // The request never reaches the server. The app looks for the record, finds none, and may
  // therefore say plainly that it failed.
  answer(service, { lost: true }, { times: 1 })
  await button(send).click()
  await soon(() => page.getByText('网络开小差了，请稍后再试').query()).toBeTruthy()
  // Takes away the tip of the first attempt before the second begins.
  hideToast()
  expect([arrived(world), written()]).toEqual([0, expect.stringContaining(words)])

  // Now the server has the record and only the answer is lost. The app has to find it and empty
  // the form, though for its user this looks just like the attempt before.
  answer(service, { lost: 'answer' }, { times: 1 })
  await button(send).click()
  await soon(() => pressEnter(send)).not.toContain(words)
  // The presses above went on until the form was empty, yet there is one record, and nothing is
  // left waiting for an answer.
  expect([arrived(world), getStore('unanswered')]).toEqual([1, ''])
})

it.each(untraced)('keeps %s until its user knows that it has arrived', async (...row) => {
  const [, , , , send, service, records, isListed] = row
  // The first six entries make up a `Form`; the records and the mark for a list are needed only
  // here.
  const { world, answer } = await openForm(row.slice(0, 6) as Form)
  answer(service, { lost: true }, { times: 1 })
  await button(send).click()
  // The question first speaks of the broken connection, then after each start of the app of the
  // last time it was left. Seeing it twice in that form shows that a reload doesn't settle it.
  for (const when of ['网络中断', '上次离开应用时', '上次离开应用时']) {
    await expect.element(page.getByText(new RegExp(`${when}.*可能已经提交`))).toBeVisible()
    await reopenApp()
  }
  // Where there are records to look at, the button leads to them; otherwise the user can only say
  // that they have understood. Either one settles the question.
  await button(records ? `查看${records}` : '知道了').click()
  await expect.poll(() => getStore('unanswered')).toBe('')
  if (records) {
    // The records open above the form, so going back leads to the form again.
    await expect.poll(openPages).toHaveLength(2)
    await back()
  }
  // Once settled, the question must not return with the next start, while the text has to be there
  // still, as nothing has arrived.
  await reopenApp()
  await expect.element(button(send)).toBeEnabled()
  await expect.poll(doubt).toBeNull()
  expect([arrived(world), written()]).toEqual([0, expect.stringContaining(words)])

  // Where a list shows the record, the app can find out by itself, so here even a lost answer must
  // end with an emptied form. The other forms get their answer this time.
  if (isListed) answer(service, { lost: 'answer' }, { times: 1 })
  await button(send).click()
  await expect.poll(() => arrived(world)).toBeTruthy()
  // A record may hold the word more than once, so the number right after arrival is the measure,
  // not 1. Further presses must not raise it.
  const once = arrived(world)
  await expect.poll(() => pressEnter(send)).not.toContain(words)
  expect(arrived(world)).toBe(once)
})

it.each([
  ['gives whoever signs in again what they were writing', '13800001002', words],
  ['shows nobody else what somebody was writing', mobile, ''],
])('%s, also when the phone closes the app meanwhile', async (_, number, found) => {
  const area = traced.find(([what]) => what === 'an area')!
  const { world, answer } = await openForm(area)
  const name = page.getByPlaceholder('未命名')
  const login = () => expect.poll(() => openPages().at(-1)!.route).toBe('pages/login/loginOption')
  // An older text goes first, so that the test can tell whether the latest one is kept.
  await name.fill('旧的')
  // Holds for one request: the server no longer knows the user, and the app goes to the login.
  answer('/api/groupAdd', { code: 401 }, { times: 1 })
  await button('确定').click()
  await login()
  await expect.poll(() => getStore('isOut')).toBe('')
  await back()
  // Replaces the older text before the second attempt, which leads to the login as well. This is
  // the version that has to come back.
  await name.fill(words)
  await button('确定').click()
  await login()

  await open('/pages/login/smsLogin')
  await page.getByPlaceholder('请输入手机号').fill(number)
  await button('获取验证码').click()
  await expect.poll(() => world.sms).toHaveLength(1)
  // The app closes between asking for the code and typing it, so both the login under way and the
  // kept form have to outlive a reload.
  await reopenApp()
  await page.getByPlaceholder('请输入验证码').fill(world.sms[0]!.code)
  await button('登录').click()
  // The same user returns to the form, anyone else lands on the home page.
  await expect.poll(() => openPages()[0]!.route).toBe(found ? 'monitoring/pages/areaSet/areaSet' : 'pages/home/home')
  // With nothing to be found this expects the empty text itself; otherwise the name comes with the
  // coordinates from the row of the area.
  await expect.poll(written).toBe(found && `${found},103.6,30.6`)
})

const people = { joinList: JSON.stringify([participant]) }
/**
 * The same person in another activity: a message kept by person alone would turn up here, too.
 */
const others = { joinList: JSON.stringify([{ ...participant, activity_id: 41_002 }]) }
it.each<[place: string, address: Address, here: object, elsewhere: object, tap?: string]>([
  ['a chat with a farm', '/package3/pages/chat/chat', { user_id: 203 }, { user_id: 202 }],
  [
    'a village’s room',
    '/package_country/pages/chatRoom/index',
    { villageId: 301 },
    { villageId: 305 },
    '请输入您想说的话',
  ],
  ['a post', '/package1/pages/spaceDetail/spaceDetail', { id: 32_002 }, { id: 32_015 }, '想说点什么'],
  ['an activity', '/pages/particulars/participant/participant', people, others, '给唐采薇发消息'],
])('keeps what is half written for %s, and only there, until it is sent', async (_, address, here, elsewhere, tap) => {
  openApp('/agreement/pages/question/question', { as: 'farmer' })
  const field = page.getByRole('textbox').last()
  // Opens the place, brings up its field and compares the text in it; inside this test it takes
  // the place of the imported `see`. The participants travel through the storage, since their page
  // gets no query.
  async function see(place: object, text: string) {
    if ('joinList' in place) setStore('joinList', place.joinList as string)
    await open(address, 'joinList' in place ? {} : (place as Query))
    // While nothing is written, the field opens by the button's usual name. Afterwards the button
    // may show the written text instead, so either name will do. A chat has no such button.
    if (tap && !text) await button(tap).click()
    else if (tap)
      await page
        .getByRole('button', { name: new RegExp(`${tap}|${text}`) })
        .first()
        .click()
    await expect.element(field).toHaveValue(text)
  }
  await see(here, '')
  await field.fill(words)
  await back()
  await see(elsewhere, '')
  // Something else is written here, so that coming back to the first place shows that neither text
  // has replaced the other.
  await field.fill('别的')
  await back()
  await see(here, words)
  await button('发送').last().click()
  await expect.poll(written).not.toContain(words)
  await back()
  // What has been sent must not return as a draft.
  await see(here, '')
})

/** Each field that they ask for shows; the service would take some of them empty. */
const asking: Form[] = [
  [
    'goods',
    'farmer',
    '/manager/pages/shop/add/add',
    draft('shopDraft', { ...emptyGoods(), agent: 1, wholesale: 1 }),
    '提交申请',
    '/api/goodsApply',
  ],
  [
    'a size of goods',
    'farmer',
    '/manager/pages/shop/add/add',
    { edited: { place: 0, name: '', price: '', num: '', header: '' } },
    '确定',
    '',
  ],
  [
    'a project',
    'farmer',
    '/manager/pages/project/add/add',
    draft('projectDraft', { ...emptyProject(), agent: 1 }),
    '提交申请',
    '/api/projectApply',
  ],
  ['a farmer', 'farmer', '/manager/pages/project/add/add', { askingFarmer: true }, '确定', ''],
  [
    'land for the platform',
    'farmer',
    '/package2/pages/project/cultivateproject/cultivateproject',
    draft('projectAlly', { index: 0 }),
    '申请发布',
    '/api/projectAlly',
  ],
  ['a coupon', 'farmer', '/package1/pages/ticketIssue/ticketIssue', {}, '发放', '/api/couponAdd'],
  ['a seat', 'buyer', '/package1/pages/bookingBox/bookingBox?farmId=202', { isSeatOpen: true }, '继续选菜', ''],
  ['an ally', 'buyer', '/league/pages/application/application?id=201&type=1', {}, '申请加盟', ''],
  ['a village', 'newcomer', '/package2/pages/settled/country/country', { step: 2 }, '提交申请', '/api/cooperateAdd'],
]
it.each(asking)('names a field of the form in each tip about %s', async (_, as, address, held, send, service) => {
  const { answer } = openApp('/agreement/pages/question/question', { as })
  openAgain(address, held as Record<string, unknown>)
  await expect.element(button(send)).toBeEnabled()
  // The checks are made to pass below, so an unfinished form may really be sent; the refusal keeps
  // it on the page.
  answer(service, { code: 400, message: '现在不行' })
  // Calls no field broken, whatever it holds. The form's judging then doesn't end at the first
  // empty field, and the tips of later checks are heard as well.
  const { heard, lost } = hearTips(() => undefined)
  await button(send).click()
  // Without this wait an empty map would pass the next line, having lost nothing because nothing
  // was heard.
  await expect.poll(() => heard.size).toBeGreaterThan(1)
  expect(lost()).toEqual([])
})
