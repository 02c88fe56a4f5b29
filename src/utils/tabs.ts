import type { Address } from '@/host'

/** The tab pages, from left to right; the middle one is the home page, behind the logo. */
export const tabs: { text: string; icon: string; picture: string; address: Address }[] = [
  { text: '集市', icon: 'market', picture: 'tb1.png', address: '/pages/market/market' },
  { text: '发现', icon: 'community', picture: 'tb0.png', address: '/pages/community/community' },
  { text: '首页', icon: '', picture: '', address: '/pages/home/home' },
  { text: '消息', icon: 'msg', picture: 'tb2.png', address: '/pages/msg/msg' },
  { text: '我的', icon: 'mine', picture: 'tb3.png', address: '/pages/mine/mine' },
]
