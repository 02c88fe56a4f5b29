import { computed, reactive, ref } from 'vue'
import { tellAll, toast } from '@/host'
import { tellDoubt, tellFailure } from '@/utils/failures'
import { sum } from '@/utils/money'
import { isCombo } from './dishes'
import { isSameDish, type CateringCartLine, type DishLine } from './lines'
import type { CartSource } from './personalCart'

interface Entry {
  /** As the cart has last told it; without an id it isn't there yet, or nobody has heard where. */
  told: CateringCartLine
  /** The number that is on its way to the cart. */
  sent?: number
  /** Portions more or less that were tapped since. */
  taps: number
}
const countOf = ({ told, sent = told.number, taps }: Entry) => Math.max(0, sent + taps)
const isLost = ({ told }: Entry) => told.id === undefined && told.number > 0

/** The dishes that somebody wants, and how they reach the cart that keeps them. What people tap shows at once. */
export function useDishCart(
  source: () => CartSource,
  /** After the last of several quick taps, in ms. */
  pause = 400,
) {
  const entries = ref<Entry[]>([])
  const all = computed(() =>
    entries.value
      .map((entry): CateringCartLine => ({ ...entry.told, count: countOf(entry) }))
      .filter(({ count }) => count),
  )
  const lines = computed(() => all.value.filter(({ number }) => number))

  /** Takes over what the cart holds. Taps that it doesn't know of are added to that: friends may have changed the same line. */
  function takeLines(fresh: CateringCartLine[]) {
    const known = entries.value
    const found = fresh.map((told) => {
      const entry =
        known.find((one) => one.told.id === told.id) ??
        known.find((one) => one.told.id === undefined && isSameDish(one.told, told))
      return entry ? Object.assign(entry, { told }) : { told, taps: 0 }
    })
    const coming = known.filter((entry) => !found.includes(entry) && (entry.sent || entry.taps > 0))
    for (const entry of coming) entry.told = { ...entry.told, id: undefined, number: 0 }
    entries.value = [...found, ...coming]
  }

  let last: Promise<unknown> = Promise.resolve()
  /** The cart hears one thing after the other. */
  function queue<Result>(work: () => Promise<Result>) {
    const done = last.then(work)
    last = done.catch(() => {})
    return done
  }

  async function read(): Promise<boolean> {
    const asked = source()
    const fresh = await asked.load()
    if (asked !== source()) return read()
    if (fresh) takeLines(fresh)
    return Boolean(fresh)
  }
  /** Reads the cart where nobody has asked for it; what is known holds if nothing comes. */
  const readQuietly = () => read().catch(() => false)

  let refusals = 0
  /** Whether the cart has done something; if not, the user knows, and menus show what has become of the dish. */
  async function isAccepted(work: Promise<boolean>, dish?: DishLine) {
    const isDone = await work.catch((error) => tellDoubt(error)).catch(tellFailure)
    if (isDone === false && dish) tellAll('updataDishBookList', [dish.catering.type_id])
    if (!isDone) refusals++
    return Boolean(isDone)
  }

  async function tell({ id, ...line }: CateringCartLine, number: number) {
    if (id !== undefined) return number ? source().change(id, line, number) : source().remove([id])
    return !line.number && (!number || source().add(line, number))
  }

  async function send(entry: Entry) {
    const { told } = entry
    const number = countOf(entry)
    Object.assign(entry, { sent: number, taps: 0 })
    const isDone = await isAccepted(tell(told, number), told)
    entry.sent = undefined
    // Where the cart has told more meanwhile, that holds.
    if (!isDone) entry.taps = 0
    else if (entry.told === told) entry.told = { ...told, number, id: number ? told.id : undefined }
    if (!isDone || isLost(entry)) await readQuietly()
  }

  let timer: ReturnType<typeof setTimeout>
  const sendAll = () =>
    queue(async () => {
      clearTimeout(timer)
      if (entries.value.some(isLost)) await readQuietly()
      for (const entry of entries.value) if (entry.taps) await send(entry)
    })

  async function step(entry: Entry, by: number) {
    const isNew = !countOf(entry)
    entry.taps += by
    clearTimeout(timer)
    if (isNew || isCombo(entry.told.catering) || !countOf(entry)) return sendAll()
    timer = setTimeout(sendAll, pause)
  }

  /** Some portions more or less of a dish, as it is chosen. */
  async function change(wanted: DishLine, by: number) {
    const isWanted = ({ told }: Entry) => isSameDish(told, wanted)
    if (!entries.value.some(isWanted)) entries.value.push({ told: { ...wanted, number: 0, count: 0 }, taps: 0 })
    const entry = entries.value.find(isWanted)!
    if (by > 0 || countOf(entry)) await step(entry, by)
  }

  /** The entry of a line as a sheet shows it: the cart may have taken and named it since. */
  const find = (line: CateringCartLine) =>
    entries.value.find(({ told }) => (line.id === undefined ? isSameDish(told, line) : told.id === line.id))

  /** Some portions more or less of a line in the cart, where its price and the sum are in sight. */
  async function changeLine(line: CateringCartLine, by: number) {
    const entry = find(line)
    if (!entry) return
    if (by > 0 && !hasStock(entry.told, by)) return toast('剩余库存不足')
    entry.taps += by
    await sendAll()
  }

  function hasStock({ catering, catering_id, sku, specsKey }: CateringCartLine, by: number) {
    if (isCombo(catering)) return true
    const same = all.value.filter((line) => (sku ? line.specsKey === specsKey : line.catering_id === catering_id))
    return sum(same.map(({ count }) => count)) + by <= (sku ?? catering).surplus
  }

  /** Puts another choice into a line. If there is one with the same choice, they become one. */
  const saveComboEdit = (old: CateringCartLine, { thali, total, comboKey }: DishLine) =>
    queue(async () => {
      if (find(old)?.told.id === undefined) await read() // a reload brings the choice back before the cart
      const entry = find(old)
      const id = entry?.told.id
      if (!entry || id === undefined) return
      const line = { ...entry.told, thali, total, comboKey }
      if (isSameDish(entry.told, line)) return
      const same = entries.value.filter((one) => one !== entry && isSameDish(one.told, line))
      const number = sum([entry, ...same].map(countOf))
      for (const one of [entry, ...same]) one.taps = 0
      const isDone = await isAccepted(source().change(id, line, number), line)
      const joined = same.flatMap(({ told }) => told.id ?? [])
      if (isDone && joined.length) await isAccepted(source().remove(joined))
      await readQuietly()
    })

  const clear = () =>
    queue(async () => {
      if (entries.value.some(isLost)) await readQuietly()
      for (const entry of entries.value) entry.taps = 0
      if (await isAccepted(source().clear(entries.value.flatMap(({ told }) => told.id ?? [])))) takeLines([])
      else await readQuietly()
    })

  /** Waits until the cart knows all that was tapped; false when it has refused some of it, which then shows. */
  async function settle() {
    const before = refusals
    do await sendAll()
    while (entries.value.some(({ taps }) => taps))
    return refusals === before
  }

  return reactive({
    /** What stands in the cart. */
    lines,
    /** What stands in the cart, with what is on its way there. */
    all,
    isAdding: computed(() => all.value.some(({ id }) => id === undefined)),
    /** Portions, and fen, that the cart has accepted. */
    units: computed(() => sum(lines.value.map(({ number }) => number))),
    price: computed(() => sum(lines.value.map(({ total, number }) => total * number))),
    takeLines,
    /** Asks the cart what it holds; false when it did not answer. */
    load: () => queue(read),
    settle,
    change,
    changeLine,
    saveComboEdit,
    clear,
    portionsIn: (type_id: number) =>
      sum(all.value.map(({ catering, count }) => (catering.type_id === type_id ? count : 0))),
    portionsOf: (id: number) => sum(all.value.map(({ catering_id, count }) => (catering_id === id ? count : 0))),
  })
}
export type DishCart = ReturnType<typeof useDishCart>
