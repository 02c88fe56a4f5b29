import { confirm, toast, type Address } from '@/host'
import { change } from '@/utils/api'

declare module '@/utils/api' {
  interface Services {
    /** One message, or with 0 all of the user's. */
    '/api/messageRead': (sent: { read_id: number }) => void
  }
}

/** The groups of messages that the app shows, by the code that the server gives them. */
export const messageGroups = {
  1: { name: '通知', icon: 'msg_tz.svg', address: '/package3/pages/news/noticenews/noticenews' },
  2: { name: '农场', icon: 'msg_nc.svg', address: '/package3/pages/news/farmnews/farmnews' },
  3: { name: '项目', icon: 'msg_xm.svg', address: '/package3/pages/news/projectnews/projectnews' },
  4: { name: '物流', icon: 'msg_wl.svg', address: '/package3/pages/news/deliverynews/deliverynews' },
  5: { name: '活动', icon: 'msg_hd.svg', address: '/package3/pages/news/doingnews/doingnews' },
} satisfies Record<number, { name: string; icon: string; address: Address }>
export type MessageGroup = keyof typeof messageGroups

/** Marks every message of the system as read, if the user wants it; `reload` counts them anew. */
export async function clearNotices(reload: () => unknown) {
  if (!(await confirm('提示', '是否清空系统通知?', '确定', '关闭'))) return
  if (!(await change('/api/messageRead', { read_id: 0 }, reload))) return
  toast('清除成功', { icon: 'success' })
  reload()
}
