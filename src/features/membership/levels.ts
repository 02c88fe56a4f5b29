import { highestLevel, levelOf, type FarmMember } from './members'

type Member = Partial<FarmMember> | null | undefined

/** How far a member has come with a level, in percent. */
export function levelPercent(member: Member, level: number) {
  const own = levelOf(member)
  if (own > level || own === (member?.max_level || 1)) return 100
  if (own < level || !member?.totalExp) return 0
  return ((member.exp ?? 0) / member.totalExp) * 100
}

/** What the card of a level says to a member. In the member centre nobody is asked to open a card any more. */
export function levelLine(member: Member, level: number, isCentre = false) {
  const own = levelOf(member)
  if (own > level) return '当前已晋级'
  if (own < level) return '完成晋级任务可解锁'
  if (!own && !isCentre) return '开通会员即可晋级'
  if (own === highestLevel(member)) return '当前已达最高等级'
  return `还差 ${missingExp(member)} 晋级度可晋级`
}
const missingExp = (member: Member) => Math.round(((member?.totalExp ?? 0) - (member?.exp ?? 0)) * 100) / 100

/** What a member has of a level's privileges. */
export function privilegeLine(member: Member, level: number) {
  const own = levelOf(member)
  if (own < level) return `Lv.${level}可解锁特权`
  if (member && !member.status) return `Lv.${level}特权冻结中`
  return own === level ? '当前已获得特权' : `Lv.${level}已解锁特权`
}

/** The privileges of a level, each with its sign. Outside the member centre the lowest level names none. */
export function privilegeChips(level: number, isCentre = false) {
  const ofLevel = (name: string, plain: string) => (level || isCentre ? `Lv.${level}${name}` : plain)
  const isMember = level > 0
  return [
    { icon: 'vmr-a-xunzhang1', text: '专属徽章', isActive: true },
    { icon: 'vmr-danmu', text: '专属弹幕', isActive: isMember },
    { icon: 'vmr-libao', text: '入会礼包', isActive: isMember },
    { icon: 'vmr-zhekou', text: ofLevel('折扣', '购物折扣'), isActive: isMember },
    { icon: 'vmr-jiedai', text: '优先接待', isActive: isMember },
    { icon: 'vmr-youhuiquan', text: '专属优惠券', isActive: isMember },
    { icon: 'vmr-lvlibao', text: ofLevel('礼包', '等级礼包'), isActive: isMember },
    { icon: 'vmr-jifen', text: '积分兑礼', isActive: false },
  ]
}
