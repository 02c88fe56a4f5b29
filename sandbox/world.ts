/*
 * Joins all domains into one world and answers requests and sockets from it. seed lets each domain
 * add its part in turn; createSandbox then registers their services as Hono routes and their
 * sockets by path. A request enters through `fetch`, which first looks for an order placed with
 * `answer` and otherwise passes it to the route, where body, token and caller are worked out for
 * the service. Sockets enter through `connect` and take no notice of such orders. All of this
 * shares the one `world` object, which services change in place.
 */
import { Hono, type HonoRequest } from 'hono'
import { bankCards } from './account/bankCards.ts'
import { follows } from './account/follows.ts'
import { payments } from './account/payments.ts'
import { people } from './account/people.ts'
import { profile } from './account/profile.ts'
import { signingIn } from './account/signIn.ts'
import { wallet } from './account/wallet.ts'
import { activities } from './activities/activities.ts'
import { activityPublishing } from './activities/publishing.ts'
import { signUps } from './activities/signUps.ts'
import { addresses } from './addresses/addresses.ts'
import { bookingActions } from './bookings/bookingActions.ts'
import { bookingRecords } from './bookings/bookingRecords.ts'
import { bookings } from './bookings/bookings.ts'
import { pastBookings } from './bookings/bookingSeed.ts'
import { dishReturns } from './bookings/dishReturns.ts'
import { farmBookings } from './bookings/farmBookings.ts'
import { friends } from './bookings/friends.ts'
import { mealReviews } from './bookings/mealReviews.ts'
import { placing } from './bookings/placing.ts'
import { seats } from './bookings/seats.ts'
import { cards } from './chat/cards.ts'
import { pastChats } from './chat/chatSeed.ts'
import { farmRooms } from './chat/farmRooms.ts'
import { messages } from './chat/messages.ts'
import { pastMessages } from './chat/messageSeed.ts'
import { rooms as chatRooms } from './chat/rooms.ts'
import { trends } from './chat/trends.ts'
import { collections } from './collections/collections.ts'
import { coupons } from './coupons/coupons.ts'
import { discover } from './discover/discover.ts'
import { farmCoupons } from './coupons/farmCoupons.ts'
import { catchUp, Reply, reply, type Domain, type Peer, type Service, type Socket, type World } from './domain.ts'
import { earnings } from './farm/earnings.ts'
import { farms } from './farm/farms.ts'
import { figures } from './farm/figures.ts'
import { farmHub } from './farm/farmHub.ts'
import { fields } from './fields/fields.ts'
import { storefront } from './farm/storefront.ts'
import { allyApplications } from './league/applications.ts'
import { investing } from './league/investing.ts'
import { allyInvestments } from './league/investments.ts'
import { ledgerBooks } from './ledger/books.ts'
import { ledgerBudgets } from './ledger/budgets.ts'
import { ledgerCategories } from './ledger/categories.ts'
import { ledgerRecords } from './ledger/records.ts'
import { ledgerReports } from './ledger/reports.ts'
import { pastLedger } from './ledger/seed.ts'
import { uploads } from './files/uploads.ts'
import { goods } from './goods/goods.ts'
import { publishing } from './goods/publishing.ts'
import { goodsPool } from './goods/goodsPool.ts'
import { reviews } from './goods/reviews.ts'
import { badges } from './membership/badges.ts'
import { memberCards } from './membership/memberCards.ts'
import { members } from './membership/members.ts'
import { afterSaleActions } from './orders/afterSaleActions.ts'
import { afterSaleRecords } from './orders/afterSaleRecords.ts'
import { afterSales } from './orders/afterSales.ts'
import { orderActions } from './orders/orderActions.ts'
import { orderRecords } from './orders/orderRecords.ts'
import { orders } from './orders/orders.ts'
import { sellerOrders } from './orders/sellerOrders.ts'
import { pastOrders } from './orders/orderSeed.ts'
import { parcels } from './orders/parcels.ts'
import { map } from './places/map.ts'
import { regions } from './places/regions.ts'
import { farmProjects } from './plots/farmProjects.ts'
import { gifts } from './plots/gifts.ts'
import { holdings } from './plots/holdings.ts'
import { investments } from './plots/investments.ts'
import { pastRentals } from './plots/pastRentals.ts'
import { plots } from './plots/plots.ts'
import { projectPool } from './plots/projectPool.ts'
import { projects } from './plots/projects.ts'
import { publishing as projectPublishing } from './plots/publishing.ts'
import { renting } from './plots/renting.ts'
import { retrievals } from './plots/retrievals.ts'
import { articles } from './posts/articles.ts'
import { comments } from './posts/comments.ts'
import { content } from './posts/content.ts'
import { fieldNews } from './posts/fieldNews.ts'
import { likes } from './posts/likes.ts'
import { videos } from './posts/videos.ts'
import { cart } from './purchase/cart.ts'
import { checkout } from './purchase/checkout.ts'
import { quotes } from './purchase/quotes.ts'
import { dishCart } from './restaurant/dishCart.ts'
import { dishes } from './restaurant/dishes.ts'
import { ownMenu } from './restaurant/ownMenu.ts'
import { plans } from './restaurant/plans.ts'
import { restaurants } from './restaurant/restaurants.ts'
import { roomActions } from './restaurant/roomActions.ts'
import { rooms } from './restaurant/rooms.ts'
import { tables } from './restaurant/tables.ts'
import { search } from './search/search.ts'
import { settleIns } from './settling/applications.ts'
import { submissions } from './submissions/submissions.ts'
import { tryout } from './tryout/order.ts'
import { villageChat } from './villages/chatRooms.ts'
import { villageRecords } from './villages/villageRecords.ts'
import { villages } from './villages/villages.ts'

export type { Peer, Talk, World } from './domain.ts'
export { signIn } from './account/people.ts'

/**
 * The order matters to the seeds, since each may read only what earlier ones have left.
 * `villages`, for one, reads users and pushes into `world.follows`, so it stands after `people`
 * and `follows`.
 */
const domains: Domain[] = [
  people,
  signingIn,
  profile,
  regions,
  map,
  farms,
  wallet,
  earnings,
  storefront,
  farmHub,
  figures,
  goods,
  goodsPool,
  publishing,
  follows,
  villages,
  villageRecords,
  villageChat,
  activities,
  activityPublishing,
  signUps,
  content,
  articles,
  fieldNews,
  videos,
  comments,
  likes,
  discover,
  projects,
  collections,
  search,
  messages,
  payments,
  memberCards,
  members,
  badges,
  addresses,
  cart,
  coupons,
  farmCoupons,
  quotes,
  checkout,
  orders,
  orderActions,
  orderRecords,
  parcels,
  afterSales,
  afterSaleRecords,
  afterSaleActions,
  sellerOrders,
  pastOrders,
  reviews,
  restaurants,
  dishes,
  tables,
  dishCart,
  ownMenu,
  plans,
  rooms,
  bookings,
  bookingRecords,
  seats,
  placing,
  roomActions,
  bookingActions,
  farmBookings,
  friends,
  dishReturns,
  mealReviews,
  pastBookings,
  chatRooms,
  farmRooms,
  cards,
  pastChats,
  bankCards,
  pastMessages,
  trends,
  uploads,
  fields,
  ledgerBooks,
  ledgerCategories,
  ledgerRecords,
  ledgerBudgets,
  ledgerReports,
  pastLedger,
  projectPool,
  settleIns,
  submissions,
  allyInvestments,
  allyApplications,
  investing,
  plots,
  holdings,
  renting,
  investments,
  gifts,
  retrievals,
  pastRentals,
  farmProjects,
  projectPublishing,
  tryout,
]

export function seed() {
  // The cast promises more than is there: until the loop ends, fields of later domains are
  // undefined. A domain without a seed adds nothing, and one that returns a field already present
  // replaces it.
  const world = { lastId: 900_000 } as World
  for (const domain of domains) Object.assign(world, domain.seed?.(world))
  return world
}

/** What an address answers instead of its service. Whatever else it holds becomes the reply. */
interface Instead {
  /** HTTP status; without a `code` beside it an error page comes, as proxies send it. */
  status?: number
  /** Milliseconds that the answer takes, or what it waits for. The work is done at once: what arrives may be old by then. */
  delay?: number | Promise<void>
  /** The connection breaks, with `'answer'` only after the service has done its work. */
  lost?: true | 'answer'
  code?: number
  message?: string
  [more: string]: unknown
}

/**
 * The fields of a GET come as strings, while JSON keeps its numbers, so services that compare ids
 * convert them first. A missing or malformed JSON body counts as an empty one.
 */
const bodyOf = (request: HonoRequest) => {
  if (request.method === 'GET') return request.query()
  const isForm = request.header('Content-Type')?.startsWith('multipart')
  return isForm ? request.parseBody() : request.json().catch(() => ({}))
}

const noService = (address: string) =>
  Response.json({ code: 404, message: `The sandbox has no service at ${address}` }, { status: 404 })

/** A world with its services: the requests that `fetch` takes and the sockets that `connect` takes read and change it. */
export function createSandbox(world = seed()) {
  const app = new Hono()
  const sockets = new Map<string, Socket>()
  for (const [address, socket] of domains.flatMap((domain) => Object.entries(domain.sockets ?? {}))) {
    // Stops at the start instead of letting the later of two domains silently win.
    if (sockets.has(address)) throw new Error(`Two sockets answer ${address}`)
    sockets.set(address, socket)
  }
  const orders: { path: string; instead: Instead; times: number }[] = []

  /**
   * Makes a path, or all that begin like '/api/ma/*', answer something else: the next `times` times, or until the
   * returned function is called.
   */
  function answer(path: string, instead: Instead, { times = Infinity } = {}) {
    const order = { path, instead, times }
    // The newest goes to the front and is found first, so a later order covers an older one for
    // the same path.
    orders.unshift(order)
    // The order stays in the list but is passed over from now on, since `fetch` takes only those
    // with times left.
    return () => void (order.times = 0)
  }

  /** By method and path, the services that answer there: one for each kind that is asked for, or one in all. */
  const served = new Map<string, Map<string, Service>>()

  // An address is a path, with a method before it if it is not POST and a kind after it if several
  // services share the path: `/api/x type=2` answers a POST whose body has 2 as its `type`.
  function serve(address: string, service: Service) {
    const parts = address.split(' ')
    const method = address.startsWith('/') ? 'POST' : parts.shift()!
    const [path, kind = ''] = parts
    const kinds = served.get(`${method} ${path}`) ?? new Map<string, Service>()
    if (kinds.has(kind)) throw new Error(`Two services answer ${address}`)
    kinds.set(kind, service)
    // The route is registered with the first kind only. Later ones join the same map, which the
    // handler reads at each request.
    if (kinds.size > 1) return
    served.set(`${method} ${path}`, kinds)

    app.on(method, path, async ({ req }) => {
      const body = await bodyOf(req)
      // The header wins; an empty one falls back to the body, or to the query of a GET. An unknown
      // token leaves `me` undefined and the service decides what that means.
      const token = req.header('Authorization')?.replace(/^Bearer */, '') || body?.token
      const call = {
        world,
        me: world.tokens.get(token),
        body,
        params: req.param() as Record<string, string>,
        request: req.raw,
        headers: new Headers(),
      }
      // Both sides are compared as text, so 2 and '2' both match `type=2`. The plain kind '' has
      // no value to compare and never matches here; it serves below as the fallback when no other
      // does.
      const isAsked = (kind: string) => {
        const [field, value] = kind.split('=')
        return String(body?.[field]) === value
      }
      const wanted = kinds.get([...kinds.keys()].find(isAsked) ?? '')
      // Reached when each service on the path wants a certain kind and the body names none of
      // them.
      if (!wanted) return noService(`${req.path} with ${JSON.stringify(body)}`)
      catchUp(world, domains)
      // Calling the service inside the promise turns an error thrown at once into a rejection, so
      // services that are async and those that are not share one catch. A thrown Reply is an
      // ordinary answer; other errors go on to Hono, which makes them a 500.
      const result = await new Promise((done) => done(wanted(call))).catch((thrown) => {
        if (thrown instanceof Reply) return thrown
        throw thrown
      })
      // A finished Response goes out as it is, without the headers collected in `call`.
      if (result instanceof Response) return result
      const { body: json } = result instanceof Reply ? result : reply(result ?? null)
      // No status is given, so a refusal also travels as HTTP 200 and shows only in the `code` of
      // its body.
      return Response.json(json, { headers: call.headers })
    })
  }
  for (const { services = {} } of domains)
    for (const [address, service] of Object.entries(services)) serve(address, service!)
  // `void` drops the function that would call the order off, since it cannot be sent as JSON. An
  // order placed this way without `times` therefore stays for as long as this sandbox does.
  serve('/sandbox/answer', ({ body }) => void answer(body.path, body.instead, body.options)) // by hand, from the browser's console
  app.notFound(({ req }) => noService(`${req.method} ${req.path}`))

  async function fetch(request: Request) {
    const { pathname } = new URL(request.url)
    const matches = (path: string) => (path.endsWith('*') ? pathname.startsWith(path.slice(0, -1)) : pathname === path)
    const order = orders.find(({ path, times }) => times > 0 && matches(path))
    if (!order) return app.fetch(request)
    // Counted down before anything is awaited, so two requests at once cannot both use up the last
    // one. Infinity stays Infinity.
    order.times--
    const { status = 200, delay = 0, lost, ...body } = order.instead
    // Decides whether the service runs at all. With `lost`, only 'answer' lets it; otherwise it
    // runs when nothing but a delay was asked for. So `{ delay: 50 }` gives the real answer late,
    // while `{ status: 502 }` and `{ code: 403 }` leave the world untouched.
    const isOwn = lost ? lost === 'answer' : status === 200 && !Object.keys(body).length
    const own = isOwn ? await app.fetch(request) : undefined
    await (typeof delay === 'number' ? new Promise((resolve) => setTimeout(resolve, delay)) : delay)
    // A browser's fetch also rejects with a TypeError when the connection fails. Behind the Vite
    // plugin this rejection is what cuts the real connection.
    if (lost) throw new TypeError('Failed to fetch')
    if (own) return own
    // `message` and `data` come first so that the order's own fields can replace them.
    if (Object.keys(body).length) return Response.json({ message: '', data: null, ...body }, { status })
    return new Response('<h1>The service is not available</h1>', { status })
  }

  function connect(url: URL, peer: Peer) {
    // The token comes in the query, because a browser cannot set headers when it opens a socket.
    const query = Object.fromEntries(url.searchParams)
    const socket = sockets.get(url.pathname)
    // Logs and goes on: the caller gets undefined, and the Vite plugin then closes the peer.
    if (!socket) console.error(new Error(`The sandbox has no socket at ${url.pathname}`))
    return socket?.({ world, me: world.tokens.get(query.token), query, peer })
  }

  return { world, fetch, connect, answer }
}
