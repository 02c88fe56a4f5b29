import type { PaySignParams } from '@/host'

declare module '@/utils/api' {
  interface Answers {
    '/api/signAdd': PlotPayment
    '/api/signChildAdd': PlotPayment
  }
}

export interface PlotPayment {
  appId: string
  payment: PaySignParams
}
