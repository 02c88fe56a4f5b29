import { onUnmounted, reactive, ref } from 'vue'

/** What another member has done. */
export type MemberTip =
  | { kind: 'new' | 'add' | 'reduce' | 'delete'; header: string; dishName: string; count: number }
  | { kind: 'clear'; header: string }
  | { kind: 'join'; count: number }

/** What a tip says, such as "好友点了柴火米饭 *2". */
function tipText(tip: MemberTip) {
  if (tip.kind === 'join') return `${tip.count}位好友正在和你一起点餐~`
  if (tip.kind === 'clear') return '好友清空购物车'
  const deed = { new: '好友点了', add: '好友添加了', reduce: '好友减少了', delete: '好友删除' }[tip.kind]
  return `${deed}${tip.dishName} *${tip.count}`
}

/** The last thing that a friend has done, for three seconds. */
export function useMemberTips() {
  const tip = ref<{ id: number; header: string; text: string }>()
  let id = 0
  let timer: ReturnType<typeof setTimeout>
  onUnmounted(() => clearTimeout(timer))

  function show(given: MemberTip) {
    clearTimeout(timer)
    const header = given.kind === 'join' ? '' : given.header || '/static/img/laba.png'
    tip.value = { id: ++id, header, text: tipText(given) }
    timer = setTimeout(() => (tip.value = undefined), 3000)
  }
  return reactive({ tip, show })
}
