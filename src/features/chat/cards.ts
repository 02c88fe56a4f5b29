import { shallowRef, watch } from 'vue'
import { ask, type Answer, type ServiceAddress } from '@/utils/api'
import { lastOnly } from '@/utils/latest'
import type { CardParams, ChatMessage } from '@/components/chat/messages'

declare module '@/utils/api' {
  interface Services {
    '/api/chatRoom/messags/card/1': (sent: { params: CardParams }) => GoodsCard
    '/api/chatRoom/messags/card/2': (sent: { params: CardParams }) => OrderCard
    '/api/chatRoom/messags/card/4': (sent: { params: CardParams }) => BookingCard
  }
}

/** What stands on a card now. Money is in fen, times are in seconds. */
interface GoodsCard {
  images?: string
  /** Nothing once they are gone. */
  goods?: { name: string; real_price: number; goods_sku?: { name: string; real_price: number; image?: string }[] }
}
interface OrderCard {
  images?: string
  name: string
  goodsOrderGroup?: { group_id: number; goods_order_item?: { qty: number }[]; total_prices: number }
}
interface BookingCard {
  images?: string
  name: string
  /** How far the booking is, as text. */
  status_str?: string
  cateringOrder?: { order_id: number; dinner_time: number }
}

type CardAddress = Extract<ServiceAddress, `/api/chatRoom/messags/card/${string}`>

/** What a card shows: asked for once, and again when its message changes. A card that gets no answer stays empty. */
export function useCard<Address extends CardAddress>(
  address: Address,
  message: () => ChatMessage,
  isWanted: () => boolean,
) {
  const card = shallowRef<Answer<Address>>()
  const begin = lastOnly()
  async function load() {
    const isLast = begin()
    const { params } = message()
    const found =
      params && isWanted()
        ? await ask<CardAddress, { params: CardParams }>(address, { params }).catch(() => undefined)
        : undefined
    if (isLast()) card.value = (found ?? undefined) as Answer<Address> | undefined
  }
  watch(message, load, { immediate: true, deep: true })
  return card
}
