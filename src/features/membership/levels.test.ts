/*
 * Checks the wording and percentages of level cards and the sums over tasks, on plain records
 * without a page.
 */
import { expect, it } from 'vitest'
import { levelLine, levelPercent, privilegeLine } from './levels'
import { highestLevel, isAtTop, readTasks, taskProgress, type FarmMember } from './members'

const member = (level: number, more: Partial<FarmMember> = {}): Partial<FarmMember> => ({
  status: 1,
  level_snapshot: { level, name: '' },
  max_level: 4,
  exp: 50.5,
  totalExp: 200,
  ...more,
})

// In the first row 50.5 of 200 gives 25.25 percent, and 200 less 50.5 leaves 149.5. A status of 0
// changes the privilege line alone; percent and level line stay as they are.
it.each<[own: Partial<FarmMember> | null, level: number, percent: number, line: string, privileges: string]>([
  [member(2), 2, 25.25, '还差 149.5 晋级度可晋级', '当前已获得特权'],
  [member(2), 1, 100, '当前已晋级', 'Lv.1已解锁特权'],
  [member(2), 3, 0, '完成晋级任务可解锁', 'Lv.3可解锁特权'],
  [member(2, { status: 0 }), 2, 25.25, '还差 149.5 晋级度可晋级', 'Lv.2特权冻结中'],
  [member(2, { status: 0 }), 1, 100, '当前已晋级', 'Lv.1特权冻结中'],
  [member(4), 4, 100, '当前已达最高等级', '当前已获得特权'],
  [member(0, { exp: 0, totalExp: 0 }), 0, 0, '开通会员即可晋级', '当前已获得特权'],
  [member(0, { status: 0, exp: 0, totalExp: 0 }), 0, 0, '开通会员即可晋级', 'Lv.0特权冻结中'],
  [null, 0, 0, '开通会员即可晋级', '当前已获得特权'],
])('tells %j of level %i', (own, level, percent, line, privileges) => {
  expect(levelPercent(own, level)).toBe(percent)
  expect(levelLine(own, level)).toBe(line)
  expect(privilegeLine(own, level)).toBe(privileges)
})

it('counts a farm without levels as one with the first', () => {
  expect(highestLevel(member(0, { max_level: 0 }))).toBe(1)
  // The member's own level wins over a smaller max_level, so this is 3 and not 2.
  expect(highestLevel(member(3, { max_level: 2 }))).toBe(3)
  expect(isAtTop(member(1, { max_level: undefined }))).toBe(true)
})

it('shows the first money task in yuan, and rounds the experience down task by task', () => {
  const task = { type: 3, exp_type: 'money', current_number: 12_345, number: 12_345, exp: 1.6 }
  const [first, second] = readTasks([task, task])
  // Of two money tasks only the first is divided by 100; the second stays in fen.
  expect([first!.current_number, second!.current_number]).toEqual([123.45, 12_345])
  // The sum is floored at each step: 1.6 becomes 1, then 2.6 becomes 2. The undone third task adds
  // nothing to exp but counts in totalExp, where 3 times 1.6 is 4.8.
  expect(taskProgress([task, task, { ...task, current_number: 0 }])).toEqual({
    done: 2,
    count: 3,
    exp: 2,
    totalExp: 4.8,
  })
  expect(taskProgress([])).toEqual({ done: 0, count: 0, exp: 0, totalExp: 0 })
  const inTexts = { type: 5, current_number: '9', number: '10', exp: '1.5' } as never
  // Compared as texts, '9' would be at least '10' and the task done; readTasks turns them into
  // numbers first.
  expect(taskProgress(readTasks([inTexts, inTexts]))).toEqual({ done: 0, count: 2, exp: 0, totalExp: 3 })
})
