import { reactive, ref } from 'vue'
import { pages, relaunch, setStore, switchTab, toast, toastThen, usePage, withLoading } from '@/host'
import { ask } from '@/utils/api'
import { tellFailure } from '@/utils/failures'
import { oneAtATime } from '@/utils/oneAtATime'
import { isSignedIn } from '@/utils/session'
import type { Ordering } from './ordering'
import { allowsTogether } from './restaurant'
import type { Room } from './room'
import { tableRoom } from './roomServices'
import { isOpenNow } from './schedule'
import type { Stand } from './stand'
import { loadTables } from './tables'
import type { Together } from './together'

/** The farm and the table that a scanned link names; nothing for a link that leads to no table. */
export function readTableLink({ q, farmId = '', tableId }: Record<string, string | undefined>) {
  if (!q) return tableId && tableId !== '0' ? { farmId, tableId } : undefined
  const read = (name: string) => new RegExp(`${name}(?:=|%3D)(\\d+)`, 'i').exec(q)?.[1] ?? ''
  return { farmId: read('farmId'), tableId: read('tableId') }
}

interface Options {
  ordering: Ordering
  room: Room
  together: Together
  /** The scanned table, until "开始点餐" has led to another. */
  table: { id?: number }
}

/** Ordering where one sits: no day, no contact, and often together with all who have scanned the same table. */
export function useScannedTable({ ordering, room, together, table }: Options) {
  const page = usePage()
  const { farm_id, seat, required } = ordering
  const isUnqualified = ref(false)
  const isShared = () => allowsTogether(ordering.restaurant?.seting_scan)

  async function checkQualification() {
    const papers = '/api/ma/farmBusinessProfile/qualificationStatus biz_type=2'
    const found = await ask(papers, { farm_id }, { tell: 'never' })
    isUnqualified.value = found?.status !== 2
  }

  function leaveFor(text: string, go: () => unknown): Stand {
    toastThen(text, go)
    return { at: 'door' }
  }
  const toFarm = () =>
    farm_id ? relaunch('/package3/pages/farm/farm', { id: farm_id }) : switchTab('/pages/home/home')
  /** Sits down at a table; answers when that leads elsewhere: to the guest's own meal, or nowhere. */
  async function scan(table_id: number): Promise<Stand | undefined> {
    const found = await ask('/api/cateringTableScan', { table_id }, { tell: 'never' })
    if (found === undefined) return { at: 'barred', why: '糟糕！该餐桌已被预订，换一个餐桌试试吧~', isTaken: true }
    const order_id = found?.order?.order_id
    if (!order_id) return
    setStore('bookOrderIdTo', order_id)
    if (pages.value.includes(page)) await switchTab('/pages/mine/mine')
    return { at: 'door' }
  }

  async function findStand(): Promise<Stand> {
    if (!farm_id || !table.id) return leaveFor('餐桌二维码失效', toFarm)
    void checkQualification().catch(console.error)
    const closed = await ordering.checkRestaurant()
    if (closed && closed.at !== 'shut') return closed
    const { seting_scan, trade_time } = ordering.restaurant!
    if (!seting_scan.status) return { at: 'barred', why: '糟糕！该商户暂未开启扫码点餐' }
    const elsewhere = await scan(table.id)
    if (elsewhere) return elsewhere
    if (closed || !isOpenNow(trade_time)) return { at: 'shut' }

    seat.offerNow()
    const regions = await loadTables(farm_id)
    if (!regions) return { at: 'failed' }
    const found = regions.flatMap((region) => region.table).find(({ table_id }) => table_id === table.id)
    if (!found) return leaveFor('餐桌二维码失效', toFarm)
    if (found.is_use) {
      toast('餐桌已占有，请换桌', { mask: true })
      return { at: 'menu', isTaken: true }
    }
    await seat.loadTableRegions()
    const isSeated = ordering.isSeated() || (!seting_scan.number && isSignedIn())
    if (!isShared()) return { at: isSeated ? 'seat' : 'menu' }

    // All who scan a table share its room. The first one says how many people there are before it opens.
    if (!together.requireSignIn()) return { at: 'menu' }
    const room_id = tableRoom(farm_id, table.id)
    const isThere = await room.isThere(room_id)
    if (isThere === false) return { at: 'menu' }
    const next = isThere && (await together.enterRoom(room_id))
    if (next && !('text' in next)) return next
    if (next) together.notice.tell(next)
    return { at: 'failed' }
  }
  /** Sits the guests down at the scanned table, or says why they can't order there. */
  async function enterTable() {
    await ordering.lookUpStand(findStand)
    const { stand, restaurant } = ordering
    const isAsked = isShared() ? isSignedIn() : restaurant?.seting_scan.number
    if (stand.at === 'menu' && (stand.isTaken || isAsked)) await ordering.openBookingForm()
  }

  /** The table is lost: the people sheet offers the others. */
  async function chooseAnother() {
    ordering.setStand({ at: 'menu', isTaken: true, hadSeat: true })
    seat.form.tableId = 0
    await seat.loadTableRegions()
    await ordering.openBookingForm()
  }

  /** Whether nobody else sits at a table from the list; whose friends do scans its code. */
  async function takeTable(table_id: number) {
    const isThere = await room.isThere(tableRoom(farm_id, table_id))
    if (isThere === undefined) return void toast('连接失败，请稍后重试')
    const elsewhere = isThere ? undefined : await scan(table_id)
    if (elsewhere?.at === 'door') return ordering.setStand(elsewhere)
    if (!isThere && !elsewhere) return (table.id = table_id)
    toast('餐桌已占有，请换桌')
    await seat.loadTableRegions()
  }

  /** "开始点餐" in the people sheet. */
  const confirmPeopleSheet = oneAtATime(async (people: number) => {
    if (!ordering.signIn()) return
    if (!seat.table) return toast('请选择餐桌类型', { icon: 'error' })
    const { stand, hasSeat } = ordering
    const { table_id } = seat.table
    if (stand.at === 'menu' && stand.isTaken && !(await withLoading(takeTable(table_id)))) return
    seat.form.goCount = people
    if (stand.at === 'menu' && isShared()) {
      const joining = together.enterRoom(tableRoom(farm_id, table_id), { mayOpen: true, isSeated: true })
      const next = await withLoading(joining, '连接中...')
      if ('text' in next) {
        together.notice.tell(next)
        return next.title || next.isPassing ? undefined : chooseAnother() // others were quicker
      }
      ordering.setStand(next)
    } else ordering.sitDown()
    ordering.isSeatOpen = false
    await together.pushSeat()
    await required.load()
    if (!hasSeat && !isShared() && required.wantsFilling) await required.fill().catch(tellFailure)
  })

  return reactive({ isUnqualified, enterTable, chooseAnother, confirmPeopleSheet })
}
