import type { Hero } from '../sandbox/account/people'
import { seed, signIn } from '../sandbox/world'
import type { Stored } from '../src/host'

/** What a sign-in leaves on the device. */
export function signedIn(who: Hero): Partial<Stored> {
  const { user_id, openid, ...user } = signIn(seed(), who)
  return { user_Info: { user_id, ...user }, user_id, openid }
}

/** Runs in the browser, before the app starts. */
export function leaveOnDevice(stored: Partial<Stored>) {
  for (const [key, value] of Object.entries(stored)) localStorage.setItem(`hechuan:${key}`, JSON.stringify(value))
}
