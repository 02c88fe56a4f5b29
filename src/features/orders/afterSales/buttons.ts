/*
 * Picks the after-sales buttons for a workflow by filtering ordered tables of label and test. The
 * exported functions choose a table, and fitting runs its tests against the workflow's stage,
 * result and turn. Filtering keeps the order of the table, so moving an entry moves its button.
 */
import type { Workflow } from './afterSales'

export type AfterSaleAction = '撤销申请' | '删除记录' | '平台介入' | '修改申请' | '确认寄回' | '确认收货' | '售后详情'
type Test = (at: (stages: number[], status?: number) => boolean, workflow: Workflow) => boolean

/** Where a button stands, in its order from left to right; by stage, and the result of the stage. */
const inDetail: [AfterSaleAction, Test][] = [
  ['撤销申请', (at) => at([1]) || at([2, 3], 0)],
  ['删除记录', (at) => at([7, 10], 1) || at([5, 6, 99], 2)],
  ['平台介入', (at) => at([2, 5, 6], 2)],
  ['修改申请', (at) => at([1, 99]) || at([2], 2)],
  ['确认寄回', (at, { workflow_status }) => at([3]) && workflow_status === 1],
  ['确认收货', (at, { workflow_status }) => at([10]) && workflow_status === 1],
]

/**
 * Wider than the test in the details: stage 3 with result 1 still offers 撤销申请 in a row.
 */
const mayWithdraw: Test = (at) => at([1]) || at([2, 3], 0) || at([3], 1)
const needsPlatform: Test = (at) => at([2, 5, 6], 2)

const whenBuyersTurn: [AfterSaleAction, Test][] = [
  ['平台介入', needsPlatform],
  ['撤销申请', mayWithdraw],
  ['确认寄回', (at, { workflow_status }) => at([3]) && workflow_status === 1],
  ['确认收货', (at, { workflow_status }) => at([10]) && workflow_status === 1],
  ['删除记录', (at, { workflow_status }) => (at([10]) && workflow_status === 2) || at([99], 2)],
  ['修改申请', (at) => at([99], 2)],
  ['售后详情', (at, { workflow_status }) => at([10]) && workflow_status === 2],
]
/**
 * 平台介入 and 售后详情 have opposite tests here, so a row shows exactly one of them.
 */
const whenOthersTurn: [AfterSaleAction, Test][] = [
  ['撤销申请', mayWithdraw],
  ['删除记录', (at) => at([5, 6], 2) || at([7], 1)],
  ['平台介入', needsPlatform],
  ['修改申请', (at) => at([2], 2)],
  ['售后详情', (at) => !at([2, 5, 6], 2)],
]

function fitting(buttons: [AfterSaleAction, Test][], workflow: Workflow) {
  // Without a status any result fits. The comparison is with undefined because 0 is a real result:
  // at([2, 3], 0) must not match stage 2 with result 2.
  const at = (stages: number[], status?: number) =>
    stages.includes(workflow.class_key) && (status === undefined || status === workflow.status)
  return buttons.filter(([, fits]) => fits(at, workflow)).map(([action]) => action)
}

export const detailActions = (workflow: Workflow) => fitting(inDetail, workflow)
export const rowActions = (workflow: Workflow) =>
  fitting(workflow.role === 'user' ? whenBuyersTurn : whenOthersTurn, workflow)

/** The buttons to press. */
export const isPrimary = (action: AfterSaleAction) => ['修改申请', '确认寄回', '确认收货', '售后详情'].includes(action)
