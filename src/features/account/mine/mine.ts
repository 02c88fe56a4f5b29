import { onUnmounted } from 'vue'
import { onHide, onShow, open, setStore, takeStore, type Address, type Query } from '@/host'
import { loadMember } from '@/records/member'
import { ask } from '@/utils/api'
import { sum } from '@/utils/money'
import { askList, listIn } from '@/utils/pager'
import { currentToken, isSignedIn, promptLogin, sameSignIn } from '@/utils/session'

declare module '@/utils/api' {
  interface Services {
    '/api/feedback': (sent: { type: 0 | 1; content: string; mobile: string; image: string }) => void
    '/api/getExchange': (sent: { excode: string; type: 1 | 2 }) => void
  }
}
declare module '@/host/storage' {
  interface Stored {
    /** A booking that was just placed: my bookings open with it. */
    bookOrderId: number
    /** A booking to which dishes were just added. */
    bookOrderIdTo: number | string
  }
}

interface Entry {
  text: string
  icon: string
  address: Address
  query?: Query
}

export const orderList = '/package3/pages/order/order'
/** The ways into the order list: `id` chooses its tab, `status` tells whose orders are counted. */
export const orderEntries = [
  { text: '待支付', icon: 'mime_dzf.svg', id: 2, status: 0 },
  { text: '待发货', icon: 'mime_dfh.svg', id: 3, status: 1 },
  { text: '待收货', icon: 'mime_dsh.svg', id: 4, status: 2 },
  { text: '待评价', icon: 'mime_dpj.svg', id: 5, status: 3 },
  { text: '售后/退款', icon: 'mime_sale.png', id: 6, status: 6 },
]

export const settlingPage = '/package2/pages/settled/settledType/settledType'
export const bookingsPage = '/package1/pages/myBooking/myBooking'
const activities = '/package2/pages/activity/activitytxt/activitytxt'

export function serviceEntries(IsDevelop: boolean, platformValue: string) {
  const entries: (Entry | false)[] = [
    platformValue !== 'vi' && {
      text: '我的资产',
      icon: 'user_mine_property.png',
      address: '/package3/pages/property/property',
    },
    { text: '我的活动', icon: 'user_mine_activity.png', address: activities, query: { id: 1 } },
    IsDevelop && { text: '入驻禾川', icon: 'user_mine_enter.png', address: settlingPage },
    { text: '收货地址', icon: 'user_mine_address.png', address: '/package2/pages/edit/editList' },
    { text: '我的权益', icon: 'user_mine_discount.png', address: '/package3/pages/mimelist/equity/equity' },
    { text: '兑换卡', icon: 'user_mine_card.png', address: '/package3/pages/mimelist/exchange/exchange' },
    { text: '我的预订', icon: 'user_mine_reserve.png', address: bookingsPage },
    { text: '账本管理', icon: 'user_mine_accountBook.png', address: '/accountBook/pages/menuBookAll/menuBookAll' },
  ]
  return entries.filter((entry) => entry !== false)
}

/** Opens a page that is only for people who are signed in. */
export function openOwn(address: Address, query?: Query) {
  if (isSignedIn()) open(address, query)
  else promptLogin()
}

export const openProfile = () =>
  open(isSignedIn() ? '/package3/pages/mimelist/editorial/editorial' : '/pages/login/loginOption')

/** The member's record, which the stored user takes over; nothing when somebody else has signed in meanwhile. */
export async function refreshMember() {
  const isSame = sameSignIn()
  const member = await loadMember()
  if (!member || !isSame()) return
  const { header = '', info = '', mobile = '', user_name } = member
  setStore('user_Info', { header, info, mobile, user_name, token: currentToken() })
  return member
}

/** How many orders wait, by their status. */
export const countOrders = () => askList('/api/ma/goodsOrder/group/statusCount')

/** How many bookings the restaurants have yet to serve. */
export async function countBookings() {
  const bookings = await ask('/api/cateringOrderListV2')
  const waiting = listIn(bookings, 'status_count')?.filter(({ status = 0 }) => Number(status) <= 1)
  return waiting && sum(waiting.map(({ count }) => Number(count || 0)))
}

/**
 * Opens the booking that a restaurant's page has left for this one. It may come a moment after this page has shown,
 * so this looks four times.
 */
export function useHandedBooking() {
  let timer: ReturnType<typeof setInterval> | undefined
  const stop = () => clearInterval(timer)

  function look() {
    const placed = takeStore('bookOrderId')
    const changed = !placed && takeStore('bookOrderIdTo')
    if (placed) open(bookingsPage, { id: placed })
    else if (changed) open(bookingsPage, { id: changed, isNoShow: 1 })
    return placed || changed
  }

  onShow(() => {
    stop()
    if (!isSignedIn() || look()) return
    let tries = 3
    timer = setInterval(() => (look() || !--tries) && stop(), 300)
  })
  onHide(stop)
  onUnmounted(stop)
}
