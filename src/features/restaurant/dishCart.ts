import { computed, reactive, ref } from 'vue'
import { toast } from '@/host'
import { tellFailure } from '@/utils/api'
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
  /** Lines that the cart has yet to take. */
  const added = ref<CartLine[]>([])
  const isAdding = computed(() => added.value.length > 0)
  const all = computed(() => [...lines.value, ...added.value])

  const timers = new Map<CartLine['id'], ReturnType<typeof setTimeout>>()
  /** Lines whose number is on its way. */
  const sent = new Set<CartLine['id']>()
  let written: Promise<unknown> = Promise.resolve()
  let changes = 0
  let refusals = 0

  /** Changes wait for each other. */
  function write(work: () => Promise<boolean>) {
    changes++
    const done = written.then(work).catch(tellFailure)
    const result = done.then((isDone) => {
      if (!isDone) refusals++
      return Boolean(isDone)
    })
    written = result
    return result
  }

  async function sendAll() {
    for (const id of [...timers.keys()]) void send(id)
    for (let known; known !== written;) await (known = written)
  }

  /** Shows what the cart holds, with the taps that it doesn't know of yet: friends may have changed the same line. */
  function take(fresh: CartLine[]) {
    const known = new Map(lines.value.map((line) => [line.id, line]))
    lines.value = fresh.map((line) => {
      const old = known.get(line.id)
      if (old && sent.has(line.id)) return { ...line, count: old.count }
      return old && timers.has(line.id) ? { ...line, count: Math.max(1, line.number + old.count - old.number) } : line
    })
  }

  /** Asks the cart what it holds, once it knows all changes; false when it did not answer. */
  async function load(): Promise<boolean> {
    await sendAll()
    const known = changes
    const asked = source()
    const fresh = await asked.load()
    if (changes !== known || asked !== source()) return load()
    if (fresh) take(fresh)
    return Boolean(fresh)
  }

  /** After a refusal the cart knows better. */
  async function correct() {
    if (await load().catch(() => false)) return
    for (const line of lines.value) line.count = line.number
  }

  async function send(id: CartLine['id']) {
    clearTimeout(timers.get(id))
    timers.delete(id)
    const line = lines.value.find((one) => one.id === id)
    if (!line) return
    const { count } = line
    sent.add(id)
    const isDone = await write(() => source().change(id, line, count))
    sent.delete(id)
    const kept = lines.value.find((one) => one.id === id)
    if (isDone && kept) kept.number = count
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
    if (!(await write(() => source().remove(ids)))) await correct()
  }

  async function add(wanted: DishLine) {
    added.value = [{ ...wanted, count: 1, number: 0 }]
    await write(() => source().add(wanted, 1))
    await load().catch(tellFailure) // also after a refusal: the answer may have got lost on its way
    added.value = []
  }

  const findLine = (wanted: DishLine) => lines.value.find((line) => isSameDish(line, wanted))

  /** Some portions more or less of a dish, as it is chosen. A new one begins with one portion. */
  async function change(wanted: DishLine, step: number) {
    if (isAdding.value) return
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
    line.number = line.count
    await send(id)
  }

  function hasStock({ catering, catering_id, sku, specsKey }: CartLine, step: number) {
    if (isCombo(catering)) return true
    const same = lines.value.filter((line) => (sku ? line.specsKey === specsKey : line.catering_id === catering_id))
    return sum(same.map(({ count }) => count)) + step <= (sku ?? catering).surplus
  }

  /** Puts another choice into a line. If there is one with the same choice, they become one. */
  async function replace({ id }: CartLine, choice: DishLine) {
    const line = lines.value.find((one) => one.id === id)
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
    const ids = lines.value.map((line) => line.id)
    timers.forEach(clearTimeout)
    timers.clear()
    if (await write(() => source().clear(ids))) lines.value = []
    else await correct()
  }

  /** Waits until the cart knows all that was tapped; false when it has refused some of it, which then shows. */
  async function settle() {
    const known = refusals
    await sendAll()
    return refusals === known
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
