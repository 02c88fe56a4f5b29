import type { Hero } from './people.ts'
import { hero } from './people.ts'
import { createSandbox, signIn } from './world.ts'

/** For tests: a new world, and somebody who asks its services. */
export function visit(as: Hero = 'buyer') {
  const sandbox = createSandbox()
  const { token } = signIn(sandbox.world, as)
  const send = (path: string, body: object = {}) => {
    const headers = { Authorization: `Bearer ${token}` }
    return sandbox.fetch(new Request(location.origin + path, { method: 'POST', body: JSON.stringify(body), headers }))
  }
  const ask = async (path: string, body?: object) => (await send(path, body)).json()
  return { ...sandbox, me: hero(sandbox.world, as), send, ask }
}
