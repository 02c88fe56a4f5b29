import { getStore } from '@/host'
import { ask } from '@/utils/api'
import { isSignedIn } from '@/utils/session'

declare module '@/utils/api' {
  interface Services {
    '/api/memberInfo': () => { memberInfo?: Omit<MemberInfo, 'wallet'> & { wallet?: Partial<MemberInfo['wallet']> } }
  }
}

/** What the server knows of the signed-in member. */
export interface MemberInfo {
  user_id: number
  user_name: string
  header?: string
  info?: string
  mobile?: string
  /** 0 man, 1 woman; anything else is not told. */
  sex?: 0 | 1 | ''
  /** Such as "1990-05-12". */
  birthday?: string
  province_id?: number
  city_id?: number
  /** What the member's own QR code says. */
  qrcode?: string
  /** How much is in the member's collection. */
  follow?: number
  /** Money in fen, and farm beans. */
  wallet: { balance: number; balance_nd: number }
  /** The farm membership whose badge the member wears; its level is frozen at status 0, or without any. */
  member_user_info?: { status?: number; level_snapshot: { level: number; name: string } } | null
  member_user_id?: number
  cooperate_status?: number
  /** The application to settle in. */
  cooperate?: { type: number; reject_remark: string } | null
}

/** The member's record as it is now; nothing when the server did not give it. */
export async function loadMember(): Promise<MemberInfo | undefined> {
  const member = (await ask('/api/memberInfo'))?.memberInfo
  return member && { ...member, wallet: { balance: 0, balance_nd: 0, ...member.wallet } }
}

/** How the signed-in member signs what they publish, by what the phone knows of them. */
export function signature(member: Partial<MemberInfo> = getStore('user_Info') || {}) {
  const { user_name = '', header = '' } = member
  return { author: user_name, author_header: header }
}

/** How the member signs by the server's record, which it asks for; until that comes, by what the phone knows. */
export function useSignature() {
  let member: MemberInfo | undefined
  if (isSignedIn())
    loadMember().then(
      (found) => (member = found),
      () => {},
    )
  return () => signature(member)
}
