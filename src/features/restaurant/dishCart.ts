import { computed, reactive, ref } from 'vue'
import { toast } from '@/host'
import { tellDoubt, tellFailure } from '@/utils/api'
import { sum } from '@/utils/money'
import { isCombo } from './dishes'
import { isSameDish, type CartLine, type DishLine } from './lines'
import type { CartSource } from './personalCart'

/**
 * The dishes that somebody wants, and how they reach the cart that keeps them. What people tap shows at once; the cart
 * hears of it in the same order, always with the whole number.
 */
export function useDishCart(
  source: () => CartSource,
  /** After the last of several quick taps on a dish, in ms. */
  pause = 400,
) {
  const lines = ref<CartLine[]>([])
  /** What the cart has last told, or accepted. */
  let known: CartLine[] = []
  /** New dishes on their way into the cart, with all that is tapped meanwhile. */
  const added = ref<CartLine[]>([])
  const isAdding = computed(() => added.value.length > 0)
  const all = computed(() => [...lines.value, ...added.value])

  const timers = new Map<CartLine['id'], ReturnType<typeof setTimeout>>()
  /** The line whose number is on its way. */
  let sending: CartLine['id']
  let written: Promise<unknown> = Promise.resolve()
  let changes = 0
  let refusals = 0

  /** Changes wait for each other. */
  function write(work: () => Promise<boolean>) {
    changes++
    const done = written
      .then(work)
      .catch((error) => tellDoubt(error))
      .catch(tellFailure)
    const result = done.then((isDone) => {
      if (!isDone) refusals++
      return Boolean(isDone)
    })
    written = result
    return result
  }

  async function sendAll() {
    for (const id of [...timers.keys()]) void send(id)
    for (let last; last !== written;) await (last = written)
  }

  /** Shows what the cart holds, with the taps that it doesn't know of yet: friends may have changed the same line. */
  function show(fresh: CartLine[]) {
    known = fresh
    const shown = new Map(lines.value.map((line) => [line.id, line]))
    lines.value = fresh.map((line) => {
      const old = shown.get(line.id)
      if (!old) return { ...line }
      return { ...line, count: line.id === sending ? old.count : Math.max(0, line.number + old.count - old.number) }
    })
  }

  /** What friends have changed. A new dish would show twice while it is on its way; the list comes with it. */
  const take = (fresh: CartLine[]) => void (isAdding.value || show(fresh))

  /** The new dishes are in the cart with one portion each; what was tapped since follows. */
  function endAdding() {
    const tapped = added.value
    added.value = []
    for (const line of tapped) if (line.count !== 1 && findLine(line)) void change(line, line.count - 1)
  }

  /** Asks the cart what it holds, once it knows all changes; false when it did not answer. */
  async function load(): Promise<boolean> {
    await sendAll()
    const before = changes
    const asked = source()
    const fresh = await asked.load()
    if (changes !== before || asked !== source()) return load()
    if (fresh) {
      show(fresh)
      endAdding()
    }
    return Boolean(fresh)
  }

  let reading: Promise<void> | undefined
  /** Waits until new dishes stand in the cart. Without an answer those stay that it has taken, for the next try. */
  async function settleAdded() {
    if (!isAdding.value) return
    reading ??= load()
      .catch(tellFailure)
      .then((isRead) => {
        reading = undefined
        if (!isRead) added.value = added.value.filter(({ number }) => number)
      })
    await reading
  }

  /** After a refusal the cart knows better; if it can't be read, what is known of it holds. */
  async function correct() {
    if (!(await load().catch(() => false))) show(known)
  }

  async function send(id: CartLine['id']) {
    clearTimeout(timers.get(id))
    timers.delete(id)
    const find = () => lines.value.find((one) => one.id === id)
    const wanted = find()
    if (!wanted) return
    let line: CartLine | undefined
    let told: CartLine | undefined
    let count = 0
    const isDone = await write(async () => {
      line = find()
      if (!line) return true // it has been taken out meanwhile
      told = known.find((one) => one.id === id)
      count = line.count
      sending = id
      return source().change(id, { ...wanted, number: line.number }, count)
    })
    sending = undefined
    const kept = find()
    // Where the cart has told more meanwhile, that holds: friends may have changed the same line.
    if (isDone) known = known.map((one) => (one === told ? { ...wanted, count, number: count } : one))
    if (isDone && kept && kept === line) kept.number = count
    if (line && kept) kept.count += kept.number - count
    if (!isDone) await correct()
    return isDone
  }

  async function remove(gone: CartLine[]) {
    const ids = gone.map(({ id }) => id)
    for (const id of ids) {
      clearTimeout(timers.get(id))
      timers.delete(id)
    }
    lines.value = lines.value.filter(({ id }) => !ids.includes(id))
    if (await write(() => source().remove(ids))) known = known.filter(({ id }) => !ids.includes(id))
    else await correct()
  }

  async function add(wanted: DishLine) {
    added.value.push({ ...wanted, count: 1, number: 0 })
    const isDone = await write(() => source().add(wanted, 1))
    const coming = findAdded(wanted)
    if (isDone && coming) coming.number = 1
    await settleAdded() // also after a refusal: the answer may have got lost on its way
  }

  const findLine = (wanted: DishLine) => lines.value.find((line) => isSameDish(line, wanted))
  const findAdded = (wanted: DishLine) => added.value.find((line) => isSameDish(line, wanted))

  /** Some portions more or less of a dish, as it is chosen. A new one begins with one portion. */
  async function change(wanted: DishLine, step: number) {
    const coming = findAdded(wanted)
    if (coming) {
      coming.count = Math.max(0, coming.count + step)
      return coming.number ? settleAdded() : undefined
    }
    const line = findLine(wanted)
    if (!line) return step > 0 ? add(wanted) : undefined
    if (line.count + step <= 0) return remove([line])
    line.count += step
    clearTimeout(timers.get(line.id))
    const { id } = line
    if (isCombo(line.catering)) return send(id)
    timers.set(
      id,
      setTimeout(() => void send(id).catch(tellFailure), pause),
    )
  }

  /** The same on the line itself, where its price and the sum are in sight. */
  async function changeLine({ id }: CartLine, step: number) {
    const line = lines.value.find((one) => one.id === id)
    if (!line || !line.number) return
    if (step > 0 && !hasStock(line, step)) return toast('剩余库存不足')
    if (line.count + step <= 0) return remove([line])
    line.count += step
    await send(id)
  }

  function hasStock({ catering, catering_id, sku, specsKey }: CartLine, step: number) {
    if (isCombo(catering)) return true
    const same = lines.value.filter((line) => (sku ? line.specsKey === specsKey : line.catering_id === catering_id))
    return sum(same.map(({ count }) => count)) + step <= (sku ?? catering).surplus
  }

  /** Puts another choice into a line. If there is one with the same choice, they become one. */
  async function replace({ id }: CartLine, choice: DishLine) {
    const find = () => lines.value.find((one) => one.id === id)
    if (!find()) await load() // a reload brings the choice back before the cart
    const line = find()
    if (!line || isSameDish(line, choice)) return
    const same = lines.value.filter((one) => one.id !== id && isSameDish(one, choice))
    const count = sum([line, ...same].map((one) => one.count))
    const { thali, total, comboKey } = choice
    Object.assign(line, { thali, total, comboKey, count })
    if (!(await send(id))) return
    if (same.length) await remove(same)
    await load()
  }

  async function clear() {
    await settleAdded()
    const ids = lines.value.map((line) => line.id)
    timers.forEach(clearTimeout)
    timers.clear()
    if (await write(() => source().clear(ids))) lines.value = known = []
    else await correct()
  }

  /** Waits until the cart knows all that was tapped; false when it has refused some of it, which then shows. */
  async function settle() {
    const known = refusals
    await settleAdded()
    await sendAll()
    return !isAdding.value && refusals === known
  }

  return reactive({
    lines,
    all,
    isAdding,
    /** Portions, and fen, that the cart has accepted. */
    units: computed(() => sum(lines.value.map(({ number }) => number))),
    price: computed(() => sum(lines.value.map(({ total, number }) => total * number))),
    take,
    load,
    settle,
    change,
    changeLine,
    replace,
    clear,
    findLine,
    portionsIn: (type_id: number) =>
      sum(all.value.map(({ catering, count }) => (catering.type_id === type_id ? count : 0))),
    portionsOf: (id: number) => sum(all.value.map(({ catering_id, count }) => (catering_id === id ? count : 0))),
  })
}
export type DishCart = ReturnType<typeof useDishCart>
