/**
 * Numbers the play types downwards, from 12 for 采摘 to 1 for 运动.
 */
export const categories = '采摘 农耕 亲子 亲子农耕 亲子手作 手作 研学 自然课 艺术采风 美食 露营 运动'
  .split(' ')
  .map((name, i) => ({ cate_id: 12 - i, name }))
