import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { loadOffers } from '@/features/coupons/offers'
import { loadMembership, type FarmMember } from '@/features/membership/members'
import { loadRestaurant, type FarmCateringSettings } from '@/features/restaurant/restaurant'
import { onEvent, remember, stack, usePage, withLoading } from '@/host'
import type { FarmProfile } from '@/records/farms'
import { ask, isUnreadable, submit } from '@/utils/api'
import { tellFailure } from '@/utils/failures'
import { lastOnly } from '@/utils/latest'
import { isSignedIn } from '@/utils/session'
import { useShop } from './shop'
import { soon } from './soon'
import {
  blankNotice,
  blankTemplate,
  firstRight,
  loadNotice,
  openFlag,
  readTemplate,
  type Opening,
  type FarmPanelRight,
} from './template'

declare module '@/host/events' {
  interface Events {
    /** The farm's page below shows its chat (0), its shop (1) or its restaurant (2). */
    setTabIndex: 0 | 1 | 2
  }
}

/** What lies over the farm's chat, or the chat itself. */
export type FarmPanelView = 'chat' | 'shop' | 'restaurant' | 'activities'
const views = { 1: 'shop', 2: 'restaurant', 3: 'activities' } as const

const orNothing = <Answer>(asked: Promise<Answer>) => asked.catch(() => undefined)

/** Whether the farm may trade: no without valid papers; a service that fails, or doesn't say, lets everybody in. */
async function isQualified(farm_id: number, kind: keyof typeof views) {
  const papers = `/api/ma/farmBusinessProfile/qualificationStatus biz_type=${kind}` as const
  const found = await ask(papers, { farm_id }).catch((error) => {
    if (!isUnreadable(error)) throw error
  })
  return !found || found.status === 2
}

/** The first tab of a farm's page without its screen. */
export function useHomePanel(farm: () => FarmProfile | undefined, opening: Opening) {
  const farm_id = Number(opening.farm_id)
  const page = usePage()

  const view = ref<FarmPanelView>('chat')
  const isBack = remember('view', view)
  const template = shallowRef(blankTemplate)
  const notice = ref(blankNotice)
  const restaurant = ref<FarmCateringSettings>()
  const isBookable = computed(() => Boolean(restaurant.value?.seting_reservation.status))
  /** Some view has opened, or is about to: the page's share card leads there too. */
  const isOpened = ref(openFlag(opening, false) > 0)
  const member = ref<FarmMember | null>()
  const coupons = ref(0)
  const levelNames = ref<string[]>([])
  /** What lies over the page; one thing at a time but for the member card, which opens over the badges. */
  const layers = reactive({ menu: false, follow: false, guide: false, badges: false, card: false, closed: false })
  const shop = useShop(farm_id)

  /** Opens one of the farm's views, unless another has been asked for meanwhile; false when its papers keep it closed. */
  const begin = lastOnly()
  async function show(right: FarmPanelRight, needsPapers = right < 3) {
    const kind = right as keyof typeof views
    const wanted = views[kind]
    if (!wanted) return true
    const isLast = begin()
    const isOpen = !needsPapers || (await isQualified(farm_id, kind))
    if (!isLast()) return true
    layers.closed = !isOpen
    if (!isOpen) return false
    if (wanted === 'shop') isOpened.value = true
    view.value = wanted
    return true
  }

  const openByRight = (right: FarmPanelRight) => withLoading(show(right))

  /** Back from shop and activities. A restaurant with half an order in it stays. */
  function showChat() {
    begin()
    if (view.value !== 'restaurant') view.value = 'chat'
  }

  async function refreshNotice() {
    notice.value = (await orNothing(loadNotice(farm_id))) ?? notice.value
  }
  /** The tab has been tapped: everything closes, and nothing opens by itself any more. */
  let isLeft = isBack
  function goBack() {
    isLeft = true
    begin()
    view.value = 'chat'
    isOpened.value = false
    refreshNotice()
    if (template.value === blankTemplate) loadTemplate().catch(tellFailure)
  }

  async function loadFarmMember() {
    if (!isSignedIn()) return
    const found = await orNothing(loadMembership(farm_id))
    if (found !== undefined) member.value = found
  }

  let isBusy = isBack
  /** To be told when the visitor has done something: the menu would come between. */
  const greetNoMore = () => void (isBusy = true)

  /** What opens first depends on two answers. A restaurant that keeps silent joins later: the shop is open without it. */
  async function loadTemplate() {
    const asked = orNothing(ask('/api/farmDetailView', { farm_id }))
    const kitchen = orNothing(loadRestaurant(farm_id)).then((found) => (restaurant.value = found ?? undefined))
    const served = await asked
    await soon(kitchen)
    if (served === undefined) return
    const decorate = () => (template.value = readTemplate(served?.room_library_data, isBookable.value))
    decorate()
    void kitchen.then(decorate)
    const first = isLeft ? undefined : firstRight(template.value, opening, isBookable.value)
    isOpened.value = Boolean(first)
    if (first && !(await show(first, true))) return
    layers.menu = !isBusy
    if (isSignedIn()) orNothing(submit('/api/ma/user/farmViewAdd', { farm_id }, { tell: 'refusals' }))
  }

  function load() {
    loadTemplate().catch(tellFailure)
    refreshNotice()
    loadFarmMember()
    orNothing(ask('/api/ma/farmMember/getLevelInfoFoFarm', { farm_id })).then(
      (found) => (levelNames.value = found?.level_list ?? []),
    )
    shop.load()
    if (!isSignedIn()) return
    orNothing(loadOffers({ farm_id, available: true }, { current_page: 0 })).then(
      (offers = []) => (coupons.value = offers.filter(({ validate_struct }) => validate_struct.value).length),
    )
  }

  watch(
    () => farm()?.is_fans,
    (_, before) => before !== undefined && loadFarmMember(),
  )

  /** Pages above may speak to a farm's page; other farms' may lie below it. */
  const isTopmost = () =>
    stack.value.filter(({ address }) => address.startsWith(`/${page.route}`)).at(-1)?.id === page.id
  onEvent('setTabIndex', (index) => {
    if (!isTopmost()) return
    layers.badges = false
    if (index) openByRight(index).catch(tellFailure)
    else showChat()
  })

  return reactive({
    view,
    template,
    notice,
    restaurant,
    isBookable,
    isOpened,
    member,
    coupons,
    levelNames,
    layers,
    shop,
    load,
    loadFarmMember,
    openByRight,
    showChat,
    goBack,
    greetNoMore,
  })
}
export type HomePanelState = ReturnType<typeof useHomePanel>
