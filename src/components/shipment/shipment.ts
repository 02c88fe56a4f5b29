import { ask } from '@/utils/api'

declare module '@/utils/api' {
  interface Answers {
    /** The oldest first. */
    '/api/logisticsCheck': { logistics: TraceStep[] }
  }
}

/** Goods on their way. */
export interface Shipment {
  /** 1 what was ordered, 3 the replacement of an exchange. */
  log_type: number
  logistics_name: string
  logistics_sn: string
}

/** Where they were, and when: both as the courier puts it. */
export interface TraceStep {
  AcceptTime: string
  AcceptStation: string
}

/** The shipment that people want to follow: the latest replacement, else the latest of the order's own. */
export function shipmentToFollow<One extends Pick<Shipment, 'log_type'>>(shipments: One[]) {
  const latestFirst = [...shipments].reverse()
  return [3, 1].map((type) => latestFirst.find(({ log_type }) => log_type === type)).find(Boolean)
}

/** How far a shipment is, the latest step first; nothing when the server doesn't tell. */
export async function loadTrace(shipment: { log_type?: number; detail_id?: number }) {
  const answer = await ask('/api/logisticsCheck', shipment, { quiet: true })
  return [...(answer?.logistics ?? [])].reverse()
}
