/*
 * Checks the plain functions behind the home feeds without opening a page: what cards say about
 * videos, activities and villages, and how a follow made elsewhere reaches the videos already
 * loaded. Two sample videos, one from a farm and one from a village, serve as the base that tests
 * copy and vary.
 */
import { expect, it } from 'vitest'
import { activityPlace, activityTime, placesLeft, type TravelActivity } from './travel'
import { feedVideoSummary, takeOver, type FeedItem } from './videos'
import { shortManifesto } from './villages'

const farmVideo: FeedItem = {
  tittle: '开镰',
  content: '<p>今年&nbsp;第一块田</p>',
  header: '',
  video: '',
  duration: 65,
  view: 12_345,
  author: '周大山',
  create_id: 1002,
  farm_id: 201,
}
const villageVideo: FeedItem = { ...farmVideo, videoType: 2, create_id: 301, farm_id: undefined }

it('writes what a video card says', () => {
  expect(feedVideoSummary(farmVideo, true)).toMatchObject({
    views: '1.23w',
    text: '今年第一块田',
    duration: 65,
    mark: undefined,
  })
  expect(feedVideoSummary({ ...farmVideo, is_fans: 1 }, false)).toMatchObject({ mark: '已关注', duration: undefined })
  // A village video ignores is_fans; its mark depends on is_follow_village.
  expect(feedVideoSummary({ ...villageVideo, is_fans: 1 }, true).mark).toBeUndefined()
  expect(feedVideoSummary({ ...villageVideo, is_follow_village: true }, true).mark).toBe('已订阅')
})

// The farm video is found by its maker 1002 or its farm 201. An empty farm_id must match nothing,
// not even the village video, which has no farm. User 301 is the village's own number, so is_fans
// for it changes nothing, while is_follow_farm does.
it.each([
  [{ name: 'is_fans', value: 1, user_id: 1002 }, [1, undefined]],
  [{ name: 'is_fans', value: 1, farm_id: 201 }, [1, undefined]],
  [{ name: 'is_fans', value: 1, farm_id: '' as const }, [undefined, undefined]],
  [{ name: 'is_fans', value: 1, user_id: 301 }, [undefined, undefined]],
  [{ name: 'is_follow_farm', value: 1, user_id: 301 }, [undefined, 1]],
  [{ name: 'has_like', value: 1, user_id: 1002 }, [undefined, undefined]],
])('takes over the follow %j', (change, [is_fans, is_follow_village]) => {
  // Copies, since takeOver writes into the items and the samples are shared by the cases.
  const items = [{ ...farmVideo }, { ...villageVideo }]
  takeOver(items, change)
  expect(items[0]!.is_fans).toBe(is_fans)
  expect(items[1]!.is_follow_village).toBe(is_follow_village)
  expect([items[0]!.is_follow_village, items[1]!.is_fans]).toEqual([undefined, undefined])
})

it('says when and where an activity is', () => {
  // Months count from 0, so 4 is May; the division turns milliseconds into seconds.
  const begin_time = new Date(2024, 4, 1, 9).getTime() / 1000
  const activity = {
    begin_time,
    stop_time: 0,
    area_string: '四川省,成都市,崇州市',
    address: '荷风村',
  } as TravelActivity
  // A stop_time of 0 counts as none, so no dash follows.
  expect(activityTime(activity)).toBe('2024/05/01 09:00')
  expect(activityTime({ ...activity, stop_time: begin_time + 3600 })).toBe('2024/05/01 09:00 - 2024/05/01 10:00')
  expect(activityPlace(activity)).toBe('四川省成都市崇州市荷风村')
  expect(activityPlace({ ...activity, area_string: undefined })).toBe('荷风村')
  expect(activityPlace({ ...activity, address: undefined })).toBe('四川省成都市崇州市')
})

it('shortens a slogan of more than 15 signs', () => {
  expect(shortManifesto('一二三四五六七八九十一二三四五')).toHaveLength(15)
  expect(shortManifesto('一二三四五六七八九十一二三四五六')).toBe('一二三四五六七八九十一二三四五...')
})

// 8 - 9 would be -1 and is raised to 0; a number of 0 means no limit, whatever has been taken.
it.each([
  [{ number: 8, already: 3 }, '5人'],
  [{ number: 8, already: 9 }, '0人'],
  [{ number: 0, already: 3 }, '无限制'],
])('of %o there is left: %s', (activity, left) => expect(placesLeft(activity)).toBe(left))
