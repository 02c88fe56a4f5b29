import { computed, reactive, ref } from 'vue'
import { toast } from '@/host'
import { apiRequest } from '@/utils/api'
import { tellFailure } from '@/utils/failures'
import { isSignedIn } from '@/utils/session'
import type { DishCart } from './dishCart'
import { loadRequiredDishPlans, missingDishes, planApplies, type MustOrderPlan, type Visit } from './plans'
import type { Seat } from './seat'
import { mealTime } from './seatForm'

interface Options {
  farm_id: () => number | string
  isScan: boolean
  seat: Seat
  cart: DishCart
}

/** The dishes without which a restaurant takes no order, held against a cart. */
export function useRequiredDishes({ farm_id, isScan, seat, cart }: Options) {
  const plans = ref<MustOrderPlan[]>([])
  /** What came of the filling: after a refusal guests have to ask the restaurant. */
  let wasFilled = true
  let wasAsked = false

  const visit = computed<Visit>(() => ({
    isScan,
    region_id: seat.table?.region_id,
    people: seat.form.goCount,
    portionsOf: cart.portionsOf,
  }))
  const missing = computed(() => missingDishes(plans.value, visit.value))

  async function load() {
    if (!isSignedIn()) return
    const found = await loadRequiredDishPlans(farm_id()).catch(tellFailure)
    if (found) plans.value = found
  }

  /**
   * Has the restaurant put its dishes into the user's own cart, once a visit unless it is wanted again; shows them if
   * that cart is on the screen.
   */
  async function fill({ isShown = true, again = false } = {}) {
    if ((wasAsked && !again) || !seat.form.tableId) return
    wasAsked = true
    const { tableId: table_id, goCount: member_number } = seat.form
    const { code } = await apiRequest('/api/ma/catering/customer/autoGetShopCart', {
      farm_id: farm_id(),
      table_id,
      member_number,
      dinner_time: mealTime(seat.form),
      type: isScan ? 0 : 1,
    })
    wasFilled = code === 200 || code === 201
    if (code === 400 || !isShown) return
    const known = cart.lines.length
    if ((await cart.load()) && cart.lines.length !== known) toast('已自动将必点菜品加入至购物车', { mask: true })
  }

  return reactive({
    isSatisfied: computed(() => !missing.value.length),
    isMissing: (id: number) => missing.value.some(({ catering_id }) => catering_id === id),
    /** Whether dishes are to be put into the cart when a seat is confirmed. */
    wantsFilling: computed(() => plans.value.some((plan) => planApplies(plan, visit.value, true))),
    /** The first dish of the menu to lead to; says so where only the restaurant can help. */
    firstMissing(menu: { keyword: string; categories: { type_id: number }[] }) {
      const isListed = (dish: { type_id: number }) =>
        Boolean(menu.keyword) || menu.categories.some(({ type_id }) => type_id === dish.type_id)
      if (wasFilled) return missing.value.find(({ catering }) => isListed(catering))?.catering
      toast('缺少必点菜品')
    },
    load,
    fill,
  })
}
