import { expect, it } from 'vitest'
import { courierLogo, linkPhoneNumbers, maskMobile } from './parcels'

it('shows couriers and numbers as people know them', () => {
  expect(courierLogo('顺丰速运', 6)).toMatch(/sfExp\.png$/)
  expect(courierLogo('百世快递', 6)).toMatch(/universalExp\.png$/)
  expect(courierLogo('百世快递')).toMatch(/bsExp\.png$/)
  expect([13800001001, '1380000100', '028-138000010012'].map(maskMobile)).toEqual([
    '138****1001',
    '1380000100',
    '028-138000010012',
  ])
})

it('lets phone numbers be called, and shows everything else as it is written', () => {
  const place = document.createElement('p')
  place.innerHTML = linkPhoneNumbers('<b>老赵</b>13980012002，单号SF1390027718846，或13980012003')
  expect(place.textContent).toBe('<b>老赵</b>13980012002，单号SF1390027718846，或13980012003')
  expect([...place.querySelectorAll('a')].map(({ href }) => href)).toEqual(['tel:13980012002', 'tel:13980012003'])
})
