/*
 * Hands the membership rules, a single paragraph, to textPage.
 */
import { textPage } from '@/features/agreements/textPage'

export default textPage([
  '入会规则：用户申请成为农场会员后，完成农场的会员晋级任务，即可享受商家设置的会员权益。等级规则请在会员中心查看。会员权益包括专属徽章、专属弹幕、农场会员折扣、会员优惠券和会员积分，具体以各农场的设置为准。',
])
