/*
 * Checks the cart's arithmetic against a small kitchen that keeps lines and notes each order in
 * `told`: "+3x2" adds two of dish 3, "3=2" sets it to two, and "-2" removes the line with id 2.
 * Taps show at once but are sent later, gathered by line, and `settle` sends what waits and says
 * whether the server took it. Meanwhile lists may arrive through `load` or `takeLines`, and the
 * shown number has to combine them with the taps still waiting.
 */
import { beforeEach, expect, it, vi } from 'vitest'
import { useDishCart, type DishCart } from './dishCart'
import type { CateringDish } from './dishes'
import { plainLine, type CateringCartLine, type DishLine } from './lines'
import type { CartSource } from './personalCart'

/**
 * Nine in stock and 800 apiece are the figures behind the limits and sums below.
 */
const dish = (catering_id: number, more: Partial<CateringDish> = {}) =>
  ({
    catering_id,
    cate_id: 0,
    is_check: 0,
    name: '菜',
    images: [],
    price: 800,
    surplus: 9,
    ...more,
  }) as unknown as CateringDish

/** A cart on the server, which notes what it was told. */
function kitchen(lines: [DishLine, number][]) {
  let id = 0
  // The server's own state. `load` hands out copies, so a cart that changes its lines cannot
  // change the server by accident.
  const kept = lines.map(([line, number]): CateringCartLine => ({ ...line, id: ++id, count: number, number }))
  const told: string[] = []
  const source: CartSource = {
    load: vi.fn(async () => kept.map((line) => ({ ...line }))),
    async add(line, number) {
      told.push(`+${line.catering_id}x${number}`)
      kept.push({ ...line, id: ++id, count: number, number })
      return true
    },
    change: vi.fn(async (changed, line, number) => {
      told.push(`${line.catering_id}=${number}`)
      Object.assign(
        kept.find((one) => one.id === changed)!,
        { ...line, id: changed, number, count: number },
      )
      return true
    }),
    async remove(ids) {
      told.push(`-${ids}`)
      for (const gone of ids)
        kept.splice(
          kept.findIndex((one) => one.id === gone),
          1,
        )
      return true
    },
    clear: async () => true,
  }
  return { source, told, kept }
}

const [rice, tea] = [plainLine(dish(1)), plainLine(dish(2))]
let cart: DishCart
let server: ReturnType<typeof kitchen>
beforeEach(async () => {
  server = kitchen([
    [rice, 1],
    [tea, 1],
  ])
  // The source is fetched through a function, so a test can put another kitchen in `server` and
  // load again.
  cart = useDishCart(() => server.source)
  await cart.load()
})

it('tells the server of quick taps once a line, at the latest when somebody needs the cart', async () => {
  for (let tap = 0; tap < 3; tap++) void cart.change(rice, 1)
  void cart.change(tea, 1)
  expect(cart.portionsOf(1)).toBe(4)
  // Counts the portions in the lines as the server last had them, 1 and 1, while `portionsOf`
  // already includes the waiting taps: 1 and 3 make 4.
  expect(cart.units).toBe(2)
  expect(await cart.settle()).toBe(true)
  expect(server.told).toEqual(['1=4', '2=2'])
  expect(cart.price).toBe(6 * 800)
  // 4 and 6 would be ten, more than the stock of nine, so nothing changes. The 5 below fit
  // exactly.
  await cart.changeLine(cart.lines[0]!, 6) // of nine
  expect(cart.portionsOf(1)).toBe(4)
  await cart.changeLine(cart.lines[0]!, 5) // the last one among them
  expect(cart.portionsOf(1)).toBe(9)
})

it('shows what the cart holds when it refuses, and lets nobody go on with what was on the screen', async () => {
  const { kept, source } = server
  vi.mocked(source.load).mockResolvedValue(kept) // as a room that friends fill gives its own lines
  cart.takeLines(kept)
  // The tap had shown 2; after the refusal the number must fall back to 1, and `settle` must
  // answer false.
  vi.mocked(source.change).mockResolvedValueOnce(false)
  void cart.change(rice, 1)
  expect(await cart.settle()).toBe(false)
  await expect.poll(() => cart.portionsOf(1)).toBe(1)
})

it('shows what the cart last told or took while it can’t be read, also after several changes', async () => {
  const [first, last] = cart.lines
  await cart.changeLine(first!, 1)
  // From here on the server neither tells its list nor accepts a change. The cart must fall back
  // to 2 and 1, the last numbers it knew to be taken.
  vi.mocked(server.source.load).mockResolvedValue(undefined)
  vi.mocked(server.source.change).mockResolvedValue(false)
  server.source.remove = async () => false
  await Promise.all([cart.changeLine(first!, -2), cart.changeLine(last!, -1)])
  expect([cart.units, cart.price]).toEqual([3, 3 * 800])
  await cart.changeLine(first!, 1)
  expect([cart.portionsOf(1), cart.units]).toEqual([2, 3])
})

it('forgets no tap while a list is on its way', async () => {
  const loading = cart.load()
  // The list on its way still says 1, so the tap has to be added to it on arrival instead of being
  // overwritten.
  void cart.change(rice, 1)
  await loading
  expect(cart.portionsOf(1)).toBe(2)
  await cart.settle()
  expect(server.told).toEqual(['1=2'])
})

it('makes one line of a new dish, and counts what is tapped while it is on its way', async () => {
  const [soup, fish, cake] = [3, 4, 5].map((id) => plainLine(dish(id)))
  const taps = [soup, soup, soup, fish, rice, cake].map((line) => cart.change(line!, 1))
  // Undoes the tap on the cake before anything was sent, so the server never hears of that dish.
  taps.push(cart.change(cake!, -1))
  const counts = () => [1, 3, 4, 5].map(cart.portionsOf)
  expect(counts()).toEqual([2, 3, 1, 0])
  expect(await cart.settle()).toBe(true)
  expect(counts()).toEqual([2, 3, 1, 0])
  expect(server.told).toEqual(['1=2', '+3x3', '+4x1'])
  // Taps that were gathered into one request, or cancelled out, must have their promises fulfilled
  // as well.
  await Promise.all(taps)
})

it('keeps a new dish that the cart has taken when the list does not come, and changes it once its place is known', async () => {
  const soup = plainLine(dish(3))
  // The server takes the new dish, but without its list the cart cannot learn the id of the line.
  vi.mocked(server.source.load).mockResolvedValue(undefined)
  await cart.change(soup, 1)
  expect(cart.portionsOf(3)).toBe(1)
  // Without an id this tap can be neither sent as a change nor added as a second line, so it is
  // dropped and 1 remains.
  await cart.change(soup, 1)
  expect(await cart.settle()).toBe(false)
  expect(cart.portionsOf(3)).toBe(1)
  vi.mocked(server.source.load).mockImplementation(async () => server.kept.map((line) => ({ ...line })))
  await cart.change(soup, 1)
  expect(await cart.settle()).toBe(true)
  expect(server.told).toEqual(['+3x1', '3=2'])
})

it('adds a friend’s portions to those that are tapped meanwhile', async () => {
  void cart.change(rice, 1)
  // The friend's 3 replace the old 1, and the waiting tap comes on top: 4.
  cart.takeLines(cart.lines.map((line) => ({ ...line, number: 3, count: 3 })))
  expect(cart.portionsOf(1)).toBe(4)
  // The line is gone, yet the own tap still counts. It must be sent as a new dish, since there is
  // no line left to change.
  cart.takeLines([]) // the friend has taken the dish out
  expect([cart.portionsOf(1), cart.units]).toEqual([1, 0])
  await cart.settle()
  expect(server.told).toEqual(['+1x1'])
})

it('shows what a friend has made of a dish while our own number was on its way', async () => {
  vi.mocked(server.source.change).mockImplementationOnce(async () => {
    cart.takeLines(cart.lines.map((line) => ({ ...line, number: 2, count: 2 })))
    void cart.change(rice, 1)
    cart.takeLines(cart.lines.map((line) => ({ ...line, number: 5, count: 5 })))
    return true
  })
  void cart.change(rice, 1)
  await cart.settle()
  expect(cart.portionsOf(1)).toBe(6)
  await cart.settle()
  expect(server.told).toEqual(['1=6'])
})

it('shows the same also when another number was waiting meanwhile', async () => {
  vi.mocked(server.source.change)
    .mockImplementationOnce(async () => {
      void cart.change(rice, 1)
      void cart.settle()
      return true
    })
    .mockImplementationOnce(async () => {
      // The friend's list arrives while the last own number is being sent. It is newer than that
      // number, so 5 stays once the sending is done.
      cart.takeLines(cart.lines.map((line) => ({ ...line, number: 5, count: 5 })))
      return true
    })
  void cart.change(rice, 1)
  await cart.settle()
  expect(cart.portionsOf(1)).toBe(5)
})

const meal = (a: number, b: number) => {
  const item = (detail_id: number, count: number) => ({ detail_id, count })
  const thali = [{ list: [item(5, a), item(6, b)] }] as unknown as DishLine['thali']
  // The key is the same whatever the portions, so only the counts inside `thali` tell two meals
  // apart.
  return { ...plainLine(dish(9, { cate_id: 1 })), thali, comboKey: '956' }
}

it('keeps set meals apart by their portions, and joins two that have become equal', async () => {
  server = kitchen([
    [meal(2, 1), 1],
    [meal(1, 2), 2],
  ])
  await cart.load()
  await cart.saveComboEdit(cart.lines[0]!, meal(1, 2))
  expect(server.told).toEqual(['9=3', '-2'])
  expect(cart.lines).toHaveLength(1)
})

it('changes a set meal whose choice a reload has brought back before the cart', async () => {
  server = kitchen([[meal(2, 1), 1]])
  // A new cart that has loaded nothing: the edit must find its line on the server instead of
  // adding another.
  cart = useDishCart(() => server.source)
  await cart.saveComboEdit({ ...server.kept[0]! }, meal(1, 2))
  expect(server.told).toEqual(['9=1'])
})

it('changes a set meal that was still on its way into the cart when its sheet opened', async () => {
  let arrive = () => {}
  const list = new Promise<void>((resolve) => (arrive = resolve))
  vi.mocked(server.source.load).mockImplementationOnce(async () => {
    await list
    return server.kept.map((line) => ({ ...line }))
  })
  const added = cart.change(meal(2, 1), 1)
  await expect.poll(() => cart.lines).toHaveLength(3)
  // Copied while the line is only shown, before the list has told its id. Saving the edit later
  // must still find the line that this has become, and not add a second one.
  const opened = { ...cart.lines[2]! }
  arrive()
  await added
  await cart.saveComboEdit(opened, meal(1, 2))
  expect(server.told).toEqual(['+9x1', '9=1'])
})
