import { computed, reactive, ref } from 'vue'
import { toast, withLoading } from '@/host'
import { passes, type Check } from '@/utils/forms'
import { lastOnly } from '@/utils/latest'
import { isPhone } from '@/utils/validate'
import type { FarmCateringSettings } from './restaurant'
import { buildOpenDates, buildTimeSlots, dinnerTime, isToday, timeNow, todayEntry } from './schedule'
import { mealTime, readSeatForm, type BookingForm, type SeatForm } from './seatForm'
import { arrangeRegions, loadTables, type Table, type TableRegion } from './tables'

interface Options {
  farm_id: () => number | string
  restaurant: () => FarmCateringSettings | undefined
  /** Choosing a table leaves the number of people as it is. */
  keepsPeople?: () => boolean
  /** The table is chosen elsewhere, and stays even if it can't be had. */
  isFixed?: () => boolean
  /** The guests sit at this table; no other is offered. */
  onlyTable?: () => number | undefined
}

const emptyForm = (): SeatForm => ({
  member_name: '',
  member_mobile: '',
  genderCurrent: 0,
  goCount: 1,
  disRemark: '',
  dates: [],
  datesCurrent: 0,
  dateArr: [],
  dateIndex: 0,
  regionIndex: 0,
  tableId: 0,
})

/** What is wrong with a contact. */
export const contactFaults = ({
  member_name,
  member_mobile,
}: Pick<SeatForm, 'member_name' | 'member_mobile'>): Check[] => [
  [!member_name.trim(), '请填写联系人'],
  [!member_mobile, '请填写手机号'],
  [!isPhone(member_mobile), '请填写正确手机号'],
]

/** The form with which a table is booked: the menu, the confirmation and the farm's page fill in the same one. */
export function useSeat({
  farm_id,
  restaurant,
  keepsPeople = () => false,
  isFixed = () => false,
  onlyTable = () => undefined,
}: Options) {
  const form = reactive(emptyForm())
  const regions = ref<TableRegion[]>([])
  /** Where the table stood in its region, from a form that carries no id. */
  let place: number | undefined

  const tables = computed(() => regions.value[form.regionIndex]?.table ?? [])
  const table = computed(() => regions.value[0]?.table.find(({ table_id }) => table_id === form.tableId))
  const day = computed(() => form.dates[form.datesCurrent])
  const time = computed(() => form.dateArr[form.dateIndex])
  const schedule = () => restaurant()?.trade_time ?? {}

  /** Offers a day's times. Any other one that is chosen stands before the usual ones. */
  function offerTimes(index: number, chosen?: string) {
    form.datesCurrent = index
    const slots = day.value ? buildTimeSlots(schedule(), !isToday(day.value)) : []
    form.dateArr = !chosen || slots.includes(chosen) ? slots : [chosen, ...slots]
    form.dateIndex = Math.max(0, form.dateArr.indexOf(chosen!))
  }

  /** The next open days with their times; the first ones are chosen. */
  function offerDates() {
    form.dates = buildOpenDates(schedule().day)
    offerTimes(0)
  }

  /** A form may be some days old: the days begin with today again, and the chosen one keeps its time. */
  function renewDates() {
    const dates = buildOpenDates(schedule().day)
    const index = dates.findIndex(({ date }) => date === day.value?.date)
    if (index < 0 || dates[0]!.date === form.dates[0]!.date) return
    form.dates = dates
    offerTimes(index, time.value)
  }

  /** For guests who sit there already. */
  function offerNow() {
    form.dates = [todayEntry()]
    form.datesCurrent = 0
    form.dateArr = [timeNow()]
    form.dateIndex = 0
  }

  const isLoading = ref(false)
  const begin = lastOnly()
  let loading: Promise<boolean | undefined> | undefined
  /** Asks for the tables at the chosen time; false when the chosen one can't be had any more, nothing when that is not known. */
  const loadTableRegions = () => (loading = askForTables())
  async function askForTables() {
    const isLast = begin()
    isLoading.value = true
    const found = await loadTables(farm_id(), mealTime(form)).finally(() => isLast() && (isLoading.value = false))
    if (!found || !isLast()) return
    const region_id = regions.value[form.regionIndex]?.id
    const only = onlyTable()
    const offered = only
      ? found.map((region) => ({ ...region, table: region.table.filter(({ table_id }) => table_id === only) }))
      : found
    regions.value = arrangeRegions(offered)
    const index = regions.value.findIndex(({ id }) => id === region_id)
    if (index >= 0) form.regionIndex = index
    else if (!regions.value[form.regionIndex]) form.regionIndex = 0
    if (!form.tableId && place !== undefined) form.tableId = tables.value[place]?.table_id ?? 0
    place = undefined
    const { tableId } = form
    const isFree = regions.value[0]!.table.some(({ table_id, is_use }) => table_id === tableId && !is_use)
    chooseRegion(form.regionIndex)
    return isFree || !tableId
  }

  const tellMoved = () =>
    toast(`餐桌已被停用或已预订${table.value ? `，已换成${table.value.name}(${form.goCount}人)` : ''}`)
  /** Waits for tables that are on their way; false when the chosen one is taken then, which it says. */
  async function settle() {
    const isFree = !isLoading.value || (await withLoading(loading!).catch(() => undefined))
    if (isFree === false) tellMoved()
    return isFree !== false
  }

  const isForAll = ({ min = 0, max = 0 }: Table) => form.goCount >= min && (!max || form.goCount <= max)

  /** Shows a region's tables. The chosen one stays if it is free there, else another one is taken, best for as many people. */
  function chooseRegion(index: number) {
    form.regionIndex = index
    if (isFixed()) return
    const free = tables.value.filter(({ is_use, table_id }) => !is_use || table_id === onlyTable())
    if (free.some(({ table_id }) => table_id === form.tableId)) return
    const next = free.find(isForAll) ?? free[0]
    if (next) takeTable(next)
    else form.tableId = 0
  }

  function takeTable(next: Table) {
    form.tableId = next.table_id
    if (!keepsPeople() && !isForAll(next)) form.goCount = next.min || 1
  }
  const chooseTable = (chosen: Table) => void (chosen.is_use || takeTable(chosen))

  /** The tables at another time. */
  async function move() {
    if ((await loadTableRegions()) === false) tellMoved()
  }
  /** The hour stays, unless it has passed on that day. */
  function chooseDate(index: number) {
    if (index === form.datesCurrent) return
    const isToCome = dinnerTime(form.dates[index], time.value) > Date.now() / 1000
    offerTimes(index, isToCome ? time.value : undefined)
    return move()
  }
  function chooseTime(index: number) {
    form.dateIndex = index
    return move()
  }
  function chooseCustomTime(chosen: string) {
    offerTimes(form.datesCurrent, chosen)
    return move()
  }

  const changePeople = (step: number) => void (form.goCount = Math.max(1, form.goCount + step))

  /** Lays what is known of another form over this one. */
  function fill(record: unknown) {
    const { leiIndex, ...known } = readSeatForm(record)
    Object.assign(form, known)
    if (leiIndex !== undefined) {
      place = leiIndex
      form.tableId = known.tableId ?? 0
    }
    if (known.tableId) place = undefined
    if (known.dates) renewDates()
  }

  /** Takes over another form with its tables. */
  function copyFrom(other: { form: SeatForm; regions: TableRegion[] }) {
    Object.assign(form, other.form)
    regions.value = other.regions
  }

  /** The table's place in its region; -1 without one. */
  const tableIndex = computed(() => tables.value.findIndex(({ table_id }) => table_id === form.tableId))

  return reactive({
    form,
    regions,
    isLoading,
    tables,
    table,
    day,
    time,
    freeTables: computed(() => (regions.value[0]?.table ?? []).filter(({ is_use }) => !is_use).length),
    /** Such as "12-25 明天18:30 一号桌 4人". */
    summary: computed(() => {
      const parts = [
        day.value?.date,
        `${day.value?.text ?? ''}${time.value ?? ''}`,
        table.value?.name,
        `${form.goCount}人`,
      ]
      return parts.filter(Boolean).join(' ')
    }),
    offerDates,
    renewDates,
    offerNow,
    loadTableRegions,
    settle,
    chooseRegion,
    chooseTable,
    chooseDate,
    chooseTime,
    chooseCustomTime,
    changePeople,
    fill,
    copyFrom,
    /** Whether a table can be booked with this; says what is missing. */
    check: (needsContact = true) =>
      passes([
        ...(needsContact ? contactFaults(form) : []),
        [!time.value, '请选择预订时间', { icon: 'error', label: '时间' }],
        [!table.value, '请选择餐桌类型', { icon: 'error', label: '餐桌' }],
      ]),
    /** As rooms, invitations and other pages read it. */
    toRecord: () => ({ ...form, leiIndex: tableIndex.value }),
    toBookingForm(): BookingForm {
      const { member_mobile: mobile, genderCurrent: current, disRemark: memo, tableId: table_id, ...known } = form
      return { ...known, mobile, current, memo, table_id, leiIndex: tableIndex.value }
    },
  })
}
export type Seat = ReturnType<typeof useSeat>
