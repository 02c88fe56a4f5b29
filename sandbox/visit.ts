import { hero, type Hero } from './account/people.ts'
import { createSandbox, signIn } from './world.ts'

/** For tests: somebody who asks the services, of a new world or of one that an app is open in. */
export function visit(as: Hero = 'buyer', sandbox = createSandbox()) {
  const send = (path: string, body: object = {}, who = as) => {
    const headers = { Authorization: `Bearer ${signIn(sandbox.world, who).token}` }
    return sandbox.fetch(new Request(location.origin + path, { method: 'POST', body: JSON.stringify(body), headers }))
  }
  const ask = async (path: string, body?: object, who?: Hero) => (await send(path, body, who)).json()
  return { ...sandbox, me: hero(sandbox.world, as), send, ask }
}
