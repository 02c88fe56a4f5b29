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

/** What the form calls each field, from above. */
const labels: [keyof ProjectFarmer, string][] = [
  ['header', '添加人物头像'],
  ['name', '农夫名称'],
  ['sex', '性别'],
  ['age', '年龄'],
  ['phone', '手机号'],
  ['idCard', '身份证'],
  ['introduce', '农夫简历'],
]

export const farmerChecks = (farmer: ProjectFarmer): Check[] => [
  ...labels.map(([field, label]): Check => [
    !String(farmer[field] ?? '').trim(),
    '请填写完整农夫信息',
    { mask: true, label },
  ]),
  [!isPhone(farmer.phone), '请填写正确手机号码', { label: '手机号' }],
  [!isIdCard(farmer.idCard), '请填写正确身份证号码', { label: '身份证' }],
]
