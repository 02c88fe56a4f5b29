import { reactive, ref, watch } from 'vue'
import { relaunch, setStore, switchTab, toast, toastThen, withLoading } from '@/host'
import { ask, tellFailure } from '@/utils/api'
import { oneAtATime } from '@/utils/oneAtATime'
import { isSignedIn } from '@/utils/session'
import type { Ordering, Sharing } from './ordering'
import { allowsTogether } from './restaurant'
import type { Room } from './room'
import { tableRoom } from './rooms'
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
  sharing: Sharing & { room: Room }
  together: Together
  /** The scanned table until the guests choose another. */
  table: { id?: number }
}

/** Ordering where one sits: no day, no contact, and often together with all who have scanned the same table. */
export function useScannedTable({ ordering, sharing, together, table }: Options) {
  const { farm_id, seat, required } = ordering
  /** Said over the whole page, which can only be left. */
  const cover = ref('')
  const isUnqualified = ref(false)
  const isUsable = ref(false)
  /** The scanned table can't be had: the people sheet offers the others. */
  const isChanging = ref(false)

  const toFarm = () =>
    farm_id ? relaunch('/package3/pages/farm/farm', { id: farm_id }) : switchTab('/pages/home/home')

  async function checkQualification() {
    const asked = { farm_id, biz_type: 2 }
    const found = await ask('/api/ma/farmBusinessProfile/qualificationStatus', asked, { mute: true })
    isUnqualified.value = found?.status !== 2
  }

  async function chooseAnotherTable() {
    isChanging.value = true
    sharing.isOn = false
    table.id = undefined
    ordering.isConfirmed = false
    seat.form.tableId = 0
    seat.offerNow()
    await seat.loadTableRegions()
    ordering.openBookingForm()
  }

  /** Sits the guests down at the scanned table, or says why they can't order there. */
  async function handleTableScan() {
    if (!farm_id || !table.id) return void toastThen('餐桌二维码失效', toFarm)
    void checkQualification().catch(console.error)
    const settings = await ordering.loadRestaurantSettings()
    if (!settings) return
    if (!settings.seting_scan.status) return void (cover.value = '糟糕！该商户暂未开启扫码点餐')

    const scan = await ask('/api/cateringTableScan', { table_id: table.id }, { mute: true })
    if (!scan) return void (cover.value = '糟糕！该餐桌已被预订，换一个餐桌试试吧~')
    if (scan.order?.order_id) {
      setStore('bookOrderIdTo', scan.order.order_id)
      return void toastThen('正在打开您的订单', () => switchTab('/pages/mine/mine'))
    }
    const regions = await loadTables(farm_id)
    const found = regions?.flatMap((region) => region.table).find(({ table_id }) => table_id === table.id)
    if (!regions) return void (ordering.state = 'failed')
    if (!found) return void toastThen('餐桌二维码失效', toFarm)
    if (found.is_use) {
      toast('餐桌已占有，请换桌', { mask: true })
      return chooseAnotherTable()
    }
    isUsable.value = true
    seat.offerNow()
    await seat.loadTableRegions()
    if (allowsTogether(settings.seting_scan)) return joinTableRoom()
    if (settings.seting_scan.number) ordering.openBookingForm()
    else if (isSignedIn()) ordering.isConfirmed = !ordering.isClosed
  }

  /** All who scan a table share its room. The first one says how many people there are before it opens. */
  async function joinTableRoom() {
    if (!together.requireSignIn()) return
    sharing.isOn = true
    const room_id = tableRoom(farm_id, table.id!)
    if ((await sharing.room.isThere(room_id)) === false) {
      ordering.openBookingForm()
      await new Promise<void>((resolve) => {
        const stop = watch(
          () => ordering.hasStarted,
          (hasStarted) => {
            if (!hasStarted) return
            stop()
            resolve()
          },
        )
      })
      if (!sharing.isOn) return // another table was chosen meanwhile
    }
    const answer = await withLoading(sharing.room.join(room_id), '连接中...')
    if (typeof answer === 'string') return together.notice.tell(answer, '连接失败，请稍后重试')
    if (sharing.room.isOwner) ordering.confirmed()
    await together.takeAnswer(answer)
  }

  /** "开始点餐" in the people sheet. */
  const confirmPeopleSheet = oneAtATime(async (people: number) => {
    if (!ordering.signIn()) return
    if (!seat.table) return toast('请选择餐桌类型', { icon: 'error' })
    const isFirst = !ordering.isConfirmed
    seat.form.goCount = people
    ordering.confirmed()
    ordering.isSeatOpen = false
    await together.pushRoomInfo()
    if (!isFirst || sharing.isOn) return
    await required.load()
    if (required.wantsFilling) await required.fill().catch(tellFailure)
  })

  return reactive({
    cover,
    isUnqualified,
    isUsable,
    isChanging,
    handleTableScan,
    chooseAnotherTable,
    confirmPeopleSheet,
  })
}
