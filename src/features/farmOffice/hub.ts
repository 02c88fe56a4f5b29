import type { Address } from '@/host'
import type { Lacking } from '@/utils/api'
import { askList } from '@/utils/pager'
import { serverIcon } from '@/utils/settings'

/** What is new in the resource centre. */
export interface LatestResource {
  resources_id: number
  /** 1 bears a badge. */
  type: number
  object: { header: string; name: string; cate_name: string; address: string }
}

declare module '@/utils/api' {
  interface Services {
    '/api/resources': () => { list?: Lacking<LatestResource, 'object'>[] }
  }
}

/** Those whose project or goods are gone have nothing to show. */
export async function loadLatest(): Promise<LatestResource[]> {
  const found = (await askList('/api/resources')) ?? []
  return found.flatMap(({ object, ...entry }) => (object ? { ...entry, object } : []))
}

interface Tool {
  name: string
  address: Address
  icon: string
}

const shop: Tool = { name: '商店管理', address: '/manager/pages/shop/shop/shop', icon: serverIcon('tool3.png') }

/** The tools of the back office, in two rows. The shop is there only where the app may show everything. */
export const toolRows = (hasShop: boolean): Tool[][] => [
  [
    { name: '项目管理', address: '/manager/pages/project/project/project', icon: serverIcon('tool1.png') },
    { name: '活动管理', address: '/package2/pages/activity/activity', icon: serverIcon('tool2.png') },
    ...(hasShop ? [shop] : []),
    { name: '账本管理', address: '/accountBook/pages/menuBookAll/menuBookAll', icon: serverIcon('tool4.png') },
    { name: '设备管理', address: '/monitoring/pages/area/area', icon: serverIcon('tool5.png') },
    { name: '创作中心', address: '/package2/pages/create/create', icon: serverIcon('tool6.png') },
  ],
  [
    { name: '创建优惠', address: '/package1/pages/ticketManage/ticketManage', icon: serverIcon('tool7.png') },
    { name: '模板管理', address: '/manager/pages/model/manage/manage', icon: serverIcon('tool8.png') },
    { name: '餐厅管理', address: '/manager/pages/canteen/canteen', icon: '/static/icon/tool-restaurant.png' },
    { name: '预订记录', address: '/manager/pages/order/history/history', icon: '/static/icon/tool-bookings.png' },
    {
      name: '售后管理',
      address: '/package1/pages/farmOrderAll/farmOrder/farmOrder',
      icon: '/static/icon/tool-afterSales.png',
    },
  ],
]
