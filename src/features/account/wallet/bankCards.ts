import { ref } from 'vue'
import { remember, toast } from '@/host'
import { change } from '@/utils/api'
import { checkRequired } from '@/utils/forms'
import { askList, type PageRequest } from '@/utils/pager'
import { useRecord } from '@/utils/record'
import { serverIcon } from '@/utils/settings'
import { isIdCard, isPhone } from '@/utils/validate'

declare module '@/host/events' {
  interface Events {
    /** A card has been bound, or is bound no longer. */
    package3_update_bank: undefined
    /** The card that a withdrawal goes to. */
    package3_select_bank: BankCard
  }
}

/** What a user tells about a card to bind it. */
export interface NewBankCard {
  /** Its number, digits only. */
  code: string
  /** The bank's name; old cards have none and can't be used. */
  bank_type: string
  /** The branch. */
  bank_name: string
  /** Whose card it is. */
  name: string
  idCard: string
  mobile: string
}
export interface BankCard extends NewBankCard {
  card_id: number
}

declare module '@/utils/api' {
  interface Services {
    '/api/ma/bankCard/list': (sent: PageRequest) => BankCard[]
    '/api/ma/bankCard/create': (sent: NewBankCard) => void
    '/api/ma/bankCard/delete': (sent: { card_id: number }) => void
    /** Whether this is the user's password. */
    '/api/accountPasswordVerifyCustomer': (sent: { password: string }) => void
  }
}

const bankCodes: Record<string, string> = {
  中国农业银行: 'ABC',
  中国银行: 'BOC',
  中国邮政储蓄银行: 'PSBC',
  中国工商银行: 'ICBC',
  中国建设银行: 'CCB',
  招商银行: 'CMB',
  华夏银行: 'HXB',
  上海浦东发展银行: 'SPDB',
  交通银行: 'COMM',
  兴业银行: 'CIB',
  中国民生银行: 'CMBC',
  中信银行: 'CITIC',
  广东农信: 'GDRCC',
  其他银行: 'other-bank',
}
export const banks = Object.keys(bankCodes)
export const bankIcon = (bank: string) => serverIcon(`${bankCodes[bank] ?? 'other-bank'}.png`)

/** "6217003810026896707" is "6217 0038 1002 6896 707". */
export const groupCardNumber = (code: string | number = '') =>
  String(code)
    .replace(/\s/g, '')
    .replace(/.{4}(?=.)/g, '$& ')
export const lastDigits = (code: string | number = '') => String(code).replace(/\s/g, '').slice(-4)
/** A card's number with all but its end hidden. */
export const maskCardNumber = (code?: string | number) => groupCardNumber('*'.repeat(12) + lastDigits(code))

/** True when a card can be sent; otherwise says what is wrong with it first. */
export function checkCard(card: NewBankCard) {
  const trimmed = Object.fromEntries(Object.entries(card).map(([name, text]) => [name, text.trim()]))
  const isComplete = checkRequired(trimmed, [
    { name: 'code', tip: '请输入银行卡号' },
    { name: 'bank_type', tip: '请选择开户行' },
    { name: 'bank_name', tip: '请输入支行名称' },
    { name: 'name', tip: '请输入绑定银行卡的收款户名' },
  ])
  if (!isComplete) return false
  const wrong =
    (!/^\d{16,19}$/.test(card.code) && '银行卡号格式错误') ||
    (!isIdCard(card.idCard) && '请输入正确的收款人身份证号') ||
    (!isPhone(card.mobile) && '请输入正确的手机号')
  if (wrong) toast(wrong)
  return !wrong
}

/**
 * Hands something to the next page, which takes it once. It stays in memory: an address or the device's storage would
 * keep a card's number for others to see.
 */
function handOver<Value>() {
  let held: Value | undefined
  return {
    give: (value: Value) => void (held = value),
    take() {
      const value = held
      held = undefined
      return value
    },
  }
}
export const openedCard = handOver<BankCard>()
/** The one for a withdrawal, for a page that was not there to hear the event. */
export const chosenCard = handOver<BankCard>()
/** Of an old card that is bound anew. */
export const knownNumber = handOver<string>()
/** A withdrawal that has just been asked for, in fen. */
export const newWithdrawal = handOver<{ card: BankCard; money: number }>()

export const loadCards = (page: PageRequest) => askList('/api/ma/bankCard/list', page)

/** The card that a page is about, as it was handed over. The device keeps only its id: after a reload the server tells it again. */
export function useCard(handed?: BankCard) {
  let known = handed
  const id = ref<number>()
  remember('card', id)
  const record = useRecord(async () => {
    if (known || !id.value) return known
    return (await loadCards({ current_page: 0, page_size: 100 }))?.find(({ card_id }) => card_id === id.value)
  })
  function showCard(card = known) {
    known = card
    if (card) id.value = card.card_id
    return record.load()
  }
  void showCard()
  return { ...record, showCard }
}

/** True when the card is bound no longer. */
export const deleteCard = ({ card_id }: BankCard, reload: Parameters<typeof change>[2]) =>
  change('/api/ma/bankCard/delete', { card_id }, reload)
