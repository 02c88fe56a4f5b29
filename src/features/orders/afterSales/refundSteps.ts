/*
 * Turns an after-sale's current stage and result into three marked steps that show how far the
 * refund has come. For any pair without a case the function returns undefined, so callers have to
 * cope with having no steps.
 */
import type { AfterSaleDetail } from './afterSales'

type Mark = 'plain' | 'reached' | 'current' | 'failed'
const step = (mark: Mark, title: string, desc: string) => ({ mark, title, desc })

const handling = '平台正在处理您的退款'
const inThreeDays = '平台将在3个工作日内将金额退回至指定账户'
const arrived = '平台已将金额退回指定账户'
const isChecked = '商家正在对商品进行审核'

/** The way of the money, for the four states in which there is one. */
export function refundSteps({ aftersale_info: { now_workflow }, schedule }: AfterSaleDetail) {
  // Stage and result are joined to match as a pair: class_key 7 with status 2 gives '7 2'.
  switch (`${now_workflow.class_key} ${now_workflow.status}`) {
    case '6 2':
      return [
        step('failed', '商家拒绝退款', '商家拒绝退款'),
        step('plain', handling, inThreeDays),
        step('plain', '退款入账', arrived),
      ]
    case '7 1':
      return [
        step('reached', '商家已同意退款', isChecked),
        step('reached', handling, inThreeDays),
        step('current', '退款入账', arrived),
      ]
    // The failed step takes its words from the schedule, unlike the fixed texts elsewhere.
    case '7 2':
      return [
        step('reached', '商家已同意退款', isChecked),
        step('failed', schedule.title, schedule.desc),
        step('plain', '退款入账', arrived),
      ]
    case '6 0':
      return [
        step('current', '商家审核退回商品', isChecked),
        step('plain', handling, inThreeDays),
        step('plain', '退款入账', arrived),
      ]
  }
}
