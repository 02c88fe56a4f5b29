import { device, DeviceError, getStore, toast, withLoading } from '@/host'
import { ask } from '@/utils/api'
import { isSameId } from '@/utils/ids'
import type { LedgerMember } from './ledger'

/** Finds somebody by the code on the other's phone; nothing for oneself, and for whoever is a member already. */
export async function scanMember(members: LedgerMember[]) {
  const code = await device.scan().catch((error) => {
    if (error instanceof DeviceError) return undefined
    throw error
  })
  if (!code) return
  const found = await withLoading(
    ask('/api/detailContent type=6', { object_id: Number(code.text) }, { tell: 'always' }),
  )
  if (found === undefined) return
  const person = found?.data
  if (!person) return void toast('没有找到这位用户')
  if (isSameId(person.user_id, getStore('user_id'))) return void toast('无需添加自己')
  if (members.some(({ user_id }) => isSameId(user_id, person.user_id))) return void toast('成员重复')
  return person
}
