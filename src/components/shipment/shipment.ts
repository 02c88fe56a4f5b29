import { shallowRef } from 'vue'
import { ask } from '@/utils/api'

declare module '@/utils/api' {
  interface Services {
    /** The oldest first. */
    '/api/logisticsCheck': (sent: { log_type?: number; detail_id?: number }) => { logistics: CourierTraceEntry[] }
  }
}

/** Goods on their way. */
export interface Shipment {
  /** 1 what was ordered, 2 what the buyer sends back, 3 the replacement of an exchange. */
  log_type: number
  logistics_name: string
  logistics_sn: string
}

/** Where they were, and when: both as the courier puts it. */
export interface CourierTraceEntry {
  AcceptTime: string
  AcceptStation: string
}

/** The shipment that people want to follow: the latest replacement, else the latest of the order's own. */
export function shipmentToFollow<One extends Pick<Shipment, 'log_type'>>(shipments: One[]) {
  const latestFirst = [...shipments].reverse()
  return [3, 1].map((type) => latestFirst.find(({ log_type }) => log_type === type)).find(Boolean)
}

/**
 * How far a shipment is, the latest step first; null when the server doesn't tell. A page waits for it, or what stands
 * below would move as soon as it comes.
 */
export function useTrace(shipment: { log_type?: number; detail_id?: number }) {
  const steps = shallowRef<CourierTraceEntry[] | null>()
  ask('/api/logisticsCheck', shipment)
    .then((answer) => (steps.value = answer === undefined ? null : [...(answer?.logistics ?? [])].reverse()))
    .finally(() => (steps.value ??= null))
  return steps
}
