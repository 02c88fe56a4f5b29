/*
 * Sends a seat form through an invitation card's path and back through parseSeatForm, then hands
 * that parser malformed input directly.
 */
import { expect, it } from 'vitest'
import { invitationCard } from './invitation'
import { parseSeatForm } from './seatForm'

/**
 * Unescaped, the & in the name would end dataAll early and start another roomId.
 */
const form = {
  member_name: 'A&roomId=9',
  member_mobile: '13800001001',
  genderCurrent: 1,
  goCount: 4,
  disRemark: '100% 不辣? #1 + 蒜&葱',
  dates: [{ date: '01-02', dateTo: '01月02日', text: '明天', year: 2027 }],
  datesCurrent: 0,
  dateArr: ['12:00'],
  dateIndex: 0,
  regionIndex: 0,
  tableId: 6101,
}

it('brings friends into the right room, whatever people have typed', () => {
  const { path } = invitationCard({
    farm_id: 201,
    name: '山&水=饭馆',
    image: '',
    roomId: '201-2-1001',
    form: { ...form, leiIndex: 0 },
  })
  const query = Object.fromEntries(new URLSearchParams(path.split('?')[1]))
  expect(query).toMatchObject({ farmId: '201', farmName: '山水饭馆', roomId: '201-2-1001', isShare: '1' })
  expect(parseSeatForm(query.dataAll)).toMatchObject(form)
})

it('takes nothing from a form that makes no sense', () => {
  const nonsense = {
    member_name: 7,
    goCount: -3,
    genderCurrent: 9,
    dates: ['x'],
    dateArr: ['25'],
    tableId: 'a',
    disRemark: 'x'.repeat(200),
  }
  // Gender 9 falls back to 0 and the remark is cut to 100 characters; the other unusable fields
  // are dropped.
  expect(parseSeatForm(JSON.stringify(nonsense))).toEqual({ genderCurrent: 0, disRemark: 'x'.repeat(100) })
  expect(parseSeatForm('{')).toEqual({})
  expect(parseSeatForm('null')).toEqual({})
  // Other key names are accepted too, and index 8 with a single date becomes 0.
  expect(
    parseSeatForm(
      JSON.stringify({ mobile: '1', current: 1, memo: 'm', table_id: 5, dates: form.dates, datesCurrent: 8 }),
    ),
  ).toMatchObject({
    member_mobile: '1',
    genderCurrent: 1,
    disRemark: 'm',
    tableId: 5,
    datesCurrent: 0,
  })
})
