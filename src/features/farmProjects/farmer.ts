import type { Check } from '@/utils/forms'
import { isIdCard, isPhone } from '@/utils/validate'

/** Who tills the land of a project, as its farm tells the platform. */
export interface ProjectFarmer {
  header: string
  name: string
  sex: '男' | '女' | ''
  age: string
  phone: string
  idCard: string
  introduce: string
}
export const noFarmer: ProjectFarmer = {
  header: '',
  name: '',
  sex: '',
  age: '',
  phone: '',
  idCard: '',
  introduce: '',
}

export const farmerChecks = (farmer: ProjectFarmer): Check[] => [
  [
    Object.keys(noFarmer).some((field) => !String(farmer[field as keyof ProjectFarmer] ?? '').trim()),
    '请填写完整农夫信息',
    { mask: true },
  ],
  [!isPhone(farmer.phone), '请填写正确手机号码', { label: '手机号' }],
  [!isIdCard(farmer.idCard), '请填写正确身份证号码', { label: '身份证' }],
]
