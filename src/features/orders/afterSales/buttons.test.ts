/*
 * Runs a table of workflow states through detailActions and rowActions and compares the labels
 * joined by spaces, so both the choice of buttons and their order from left to right are pinned.
 * An empty string stands for no button at all.
 */
import { expect, it } from 'vitest'
import { detailActions, rowActions } from './buttons'

// Stage, result, whether somebody has to act: the buttons in the details, in a row of the buyer's turn, in any other row.
it.each([
  [1, 0, 1, '撤销申请 修改申请', '撤销申请', '撤销申请 售后详情'],
  [1, 2, 2, '撤销申请 修改申请', '撤销申请', '撤销申请 售后详情'],
  [2, 0, 1, '撤销申请', '撤销申请', '撤销申请 售后详情'],
  [2, 2, 2, '平台介入 修改申请', '平台介入', '平台介入 修改申请'],
  [3, 0, 1, '撤销申请 确认寄回', '撤销申请 确认寄回', '撤销申请 售后详情'],
  [3, 1, 1, '确认寄回', '撤销申请 确认寄回', '撤销申请 售后详情'],
  [3, 1, 2, '', '撤销申请', '撤销申请 售后详情'],
  [5, 0, 1, '', '', '售后详情'],
  [5, 2, 2, '删除记录 平台介入', '平台介入', '删除记录 平台介入'],
  [6, 0, 1, '', '', '售后详情'],
  [6, 2, 2, '删除记录 平台介入', '平台介入', '删除记录 平台介入'],
  [7, 0, 1, '', '', '售后详情'],
  [7, 1, 2, '删除记录', '', '删除记录 售后详情'],
  [7, 2, 2, '', '', '售后详情'],
  [10, 0, 1, '确认收货', '确认收货', '售后详情'],
  [10, 1, 2, '删除记录', '删除记录 售后详情', '售后详情'],
  [99, 2, 2, '删除记录 修改申请', '删除记录 修改申请', '售后详情'],
])('at stage %i, result %i, turn %i', (class_key, status, workflow_status, detail, mine, others) => {
  const workflow = { class_key, status, workflow_status }
  // The empty role has no effect, since no test in the table for the details reads it; in rows,
  // anything but 'user' gets the other table.
  expect(detailActions({ ...workflow, role: '' }).join(' ')).toBe(detail)
  expect(rowActions({ ...workflow, role: 'user' }).join(' ')).toBe(mine)
  expect(rowActions({ ...workflow, role: 'farm' }).join(' ')).toBe(others)
})
