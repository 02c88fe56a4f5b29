import { prepay } from '../account/payments.ts'
import type { Domain } from '../domain.ts'

/** An order for the page where things are tried by hand. */
export const tryout: Domain = {
  services: {
    '/sandbox/order': ({ world }) => prepay(world, { amount: 2990, title: '崇禾生态农场', onPaid() {} }).app,
  },
}
