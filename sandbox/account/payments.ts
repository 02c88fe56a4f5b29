import { find, now, refuse, Reply, type Domain, type World } from '../domain.ts'

declare module '../domain.ts' {
  interface World {
    payments: Payment[]
    /** How many seconds after a payment the services hear of it. */
    payLate: number
  }
}

export interface Payment {
  prepayid: string
  /** Fen. */
  amount: number
  /** What the payer reads, for example the farm's name. */
  title: string
  outcome?: 'paid' | 'cancelled'
  /** Paid, but the services hear of it only then. */
  heard_at?: number
  /** Nothing is taken for what has ended, or was paid in another way, since the payment was prepared. */
  isOwed?(): boolean
  /** May refuse, with the reason: then nothing is taken either. */
  onPaid(): void
  onCancelled?(): void
}

/**
 * Prepares a payment by phone and says what happens when it is made. The answer holds what the phone needs: for most
 * pages the app's own form, for some that of web pages.
 */
export function prepay(world: World, payment: Omit<Payment, 'prepayid' | 'outcome' | 'heard_at'>) {
  const prepayid = `wx${now()}${world.payments.length + 1}`
  world.payments.push({ ...payment, prepayid })
  const timestamp = String(now())
  const noncestr = crypto.randomUUID()
  return {
    app: {
      appid: 'sandbox',
      noncestr,
      package: 'Sign=WXPay',
      partnerid: '1900000001',
      prepayid,
      timestamp,
      sign: 'signed',
    },
    web: {
      appId: 'sandbox',
      timeStamp: timestamp,
      nonceStr: noncestr,
      package: `prepay_id=${prepayid}`,
      signType: 'RSA',
      paySign: 'signed',
    },
  }
}

function take(payment: Payment) {
  if (payment.isOwed?.() === false) throw refuse(400, '订单有变化，没有扣款，请返回查看')
  payment.onPaid()
}

/** The payment service, which the phone's payment sheet talks to. */
export const payments: Domain = {
  seed: () => ({ payments: [], payLate: 0 }),

  due: ({ payments }) =>
    payments.flatMap((payment) => {
      if (!payment.heard_at) return []
      function happen() {
        payment.heard_at = undefined
        try {
          take(payment)
        } catch (refusal) {
          if (!(refusal instanceof Reply)) throw refusal // what has ended by then takes nothing
        }
      }
      return { at: payment.heard_at, happen }
    }),

  services: {
    '/sandbox/payLate': ({ world, body }) => {
      world.payLate = Number(body.seconds)
    },
    'GET /payments/:prepayid': ({ world, params }) => {
      const { amount, title, outcome } = find(world.payments, 'prepayid', params.prepayid)
      return { amount, title, outcome }
    },
    '/payments': ({ world, body }) => {
      const payment = find(world.payments, 'prepayid', body.prepayid)
      if (payment.outcome === 'paid') throw refuse(400, '订单已支付')
      const outcome = body.outcome === 'paid' ? 'paid' : 'cancelled'
      if (outcome === 'cancelled') payment.onCancelled?.()
      else if (world.payLate) payment.heard_at = now() + world.payLate
      else take(payment)
      payment.outcome = outcome
    },
  },
}
