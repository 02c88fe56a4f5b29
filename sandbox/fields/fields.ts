/*
 * Keeps farmers' plots with the gates, sensors, cameras and pumps on them, and answers the calls
 * about them. seed makes the first rows of the two lists, and the services then read and change
 * those lists in the shared World. An area or device that a signed-in user names is looked up
 * through areaOf or deviceOf, which refuse what belongs to someone else. No timer runs: water
 * levels and camera directions are stored with the time they were true, and waterAt and viewOf
 * work out the present from that.
 */
import { find, newId, now, refuse, signedIn, sparse, type Domain, type User, type World } from '../domain.ts'
import { cameraPage } from './cameraPage.ts'
import { forecast } from './weather.ts'

declare module '../domain.ts' {
  interface World {
    fieldAreas: FieldArea[]
    fieldDevices: FieldDevice[]
  }
}

interface FieldArea {
  group_id: number
  user_id: number
  name: string
  location: string
}

interface FieldDevice {
  device_id: number
  group_id: number
  /** 1 gate, 2 sensor, 3 camera, 4 pump. */
  type: number
  name: string
  device_sn: string
  min: number
  max: number
  value: number
  isOff?: boolean
  /** Of a sensor: how high the water stood, and when. */
  water?: { level: number; at: number }
  /** Of a camera: where it looked, and what it has done since. */
  view?: { pan: number; tilt: number; zoom: number; moves: string; at: number }
}

const areaOf = (world: World, me: User, group_id: unknown) => {
  const area = find(world.fieldAreas, 'group_id', group_id, '区域不存在或已删除')
  if (area.user_id !== me.user_id) throw refuse(403, '只能管理自己的区域')
  return area
}
/**
 * A device carries no owner of its own: it belongs to whoever owns its area, so the check goes
 * through group_id.
 */
const deviceOf = (world: World, me: User, device_id: unknown) => {
  const device = find(world.fieldDevices, 'device_id', device_id, '设备不存在')
  areaOf(world, me, device.group_id)
  return device
}
const cameraOf = (world: World, device_id: unknown) => {
  const camera = find(world.fieldDevices, 'device_id', device_id, '设备不存在')
  if (camera.type !== 3) throw refuse(403, '只能操作自己的设备')
  return camera
}

/** The water rises by a tenth each five seconds while the area's pump runs. */
function waterAt(world: World, sensor: FieldDevice) {
  const { level, at } = sensor.water!
  const isPumped = world.fieldDevices.some(
    ({ group_id, type, value }) => group_id === sensor.group_id && type === 4 && value,
  )
  // Counts in whole tenths: from level 4, after 60 seconds of pumping, Math.round(40 + 12) / 10
  // gives 5.2. The rise ends at 10, and without a running pump the stored level is the answer.
  return isPumped ? Math.min(10, Math.round(level * 10 + (now() - at) / 5) / 10) : level
}
/**
 * Has to run before a pump's value changes, because waterAt applies the present state of the pump
 * to the whole time since the last reading. Switched on first, the pump would be credited with the
 * time it stood still; switched off first, the rise so far would be lost.
 */
function settleWater(world: World, group_id: number) {
  for (const sensor of world.fieldDevices)
    if (sensor.group_id === group_id && sensor.water) sensor.water = { level: waterAt(world, sensor), at: now() }
}

/** Where a camera looks by now: a direction that was not stopped has gone on. */
function viewOf({ view }: FieldDevice, at = Date.now()) {
  const { pan, tilt, zoom, moves, at: since } = view!
  // Time is in milliseconds here, unlike the seconds of now(). One step takes 40 ms, so two
  // seconds of 'left' turn a pan of 0 into -50.
  const way = (at - since) / 40
  // 'stop' and the zoom commands have no entry and so mean no movement. Only tilt is held within
  // limits; pan may grow without end, as the page's background repeats sideways.
  const [x, y] = { left: [-1, 0], right: [1, 0], up: [0, -1], down: [0, 1] }[moves] ?? [0, 0]
  return { pan: pan + x! * way, tilt: Math.max(-60, Math.min(60, tilt + y! * way)), zoom }
}

const newDevice = (
  device_id: number,
  group_id: number,
  type: number,
  name: string,
  device_sn: string,
): FieldDevice => ({
  device_id,
  group_id,
  type,
  name,
  device_sn,
  min: type === 2 ? 3 : 0,
  max: type === 2 ? 7 : 0,
  value: 0,
  ...(type === 2 && { water: { level: 4, at: now() } }),
  ...(type === 3 && { view: { pan: 0, tilt: 0, zoom: 1, moves: 'stop', at: Date.now() } }),
})

/**
 * isOff, water and view are taken out of the answer, so an offline device is listed like the
 * others and shows itself when an order is refused.
 */
const told = ({ isOff, water, view, ...device }: FieldDevice, request: Request) => {
  const radio_url = view ? `${new URL(request.url).origin}/api/cameraPicture/${device.device_id}` : ''
  return sparse({ ...device, type: device.type as 1 | 2 | 3 | 4, radio_url }, 'min', 'max', 'value')
}

/**
 * Takes real numbers only: Number.isInteger turns down the string '5' as well as 2.5.
 */
const isLevel = (value: unknown) => Number.isInteger(value) && Number(value) >= 0 && Number(value) <= 10

export const fields: Domain = {
  seed({ users: [, farmer] }) {
    const area = (group_id: number, name: string, location: string) => ({
      group_id,
      user_id: farmer.user_id,
      name,
      location,
    })
    const devices = [
      newDevice(66_001, 65_001, 2, '东头水位', 'SW-2201'),
      { ...newDevice(66_002, 65_001, 2, '西头水位', 'SW-2202'), min: 2, max: 6 },
      { ...newDevice(66_003, 65_001, 1, '进水闸', 'ZM-0801'), max: 4 },
      { ...newDevice(66_004, 65_001, 1, '出水闸', 'ZM-0802'), isOff: true },
      newDevice(66_005, 65_001, 4, '抽水泵', 'SB-0101'),
      newDevice(66_006, 65_001, 3, '稻田全景', 'SXT-0001'),
      newDevice(66_007, 65_001, 3, '鸭棚门口', 'SXT-0002'),
      newDevice(66_008, 65_002, 3, '育秧棚', 'SXT-0003'),
    ]
    return {
      fieldAreas: [
        area(65_001, '三号稻田', '103.624300,30.586100'),
        area(65_002, '育秧大棚', '103.625100,30.587000'),
        area(65_003, '新开的坡地', '103.630000,30.590000'),
      ],
      fieldDevices: devices,
    }
  },

  services: {
    '/api/groupList': signedIn(({ world, me }) =>
      world.fieldAreas.filter(({ user_id }) => user_id === me.user_id).map(({ user_id, ...area }) => area),
    ),
    '/api/groupAdd': signedIn(({ world, me, body }) => {
      if (!body.name || !body.location) throw refuse(400, '请填写区域名称和位置')
      const { name, location } = body
      world.fieldAreas.push({ group_id: newId(world), user_id: me.user_id, name, location })
    }),
    '/api/groupEdit': signedIn(({ world, me, body }) => {
      const { name, location } = body
      if (!name || !location) throw refuse(400, '请填写区域名称和位置')
      Object.assign(areaOf(world, me, body.group_id), { name, location })
    }),
    '/api/groupDelete': signedIn(({ world, me, body }) => {
      const gone = areaOf(world, me, body.group_id)
      world.fieldAreas = world.fieldAreas.filter((area) => area !== gone)
      // The devices go with their area. One left behind could no longer pass deviceOf, which needs
      // the area to find the owner.
      world.fieldDevices = world.fieldDevices.filter(({ group_id }) => group_id !== gone.group_id)
    }),

    '/api/deviceList': signedIn(({ world, me, body, request }) => {
      const mine = world.fieldAreas.filter(({ user_id }) => user_id === me.user_id).map(({ group_id }) => group_id)
      // The wish is matched against the user's own areas, so a foreign group_id gives an empty
      // list, not an error. A missing or zero type lets every type through.
      const wanted = body.group_id === undefined ? mine : mine.filter((id) => id === Number(body.group_id))
      return world.fieldDevices
        .filter(({ group_id, type }) => wanted.includes(group_id) && (!Number(body.type) || type === Number(body.type)))
        .map((device) => told(device, request))
    }),
    '/api/deviceAdd': signedIn(({ world, me, body }) => {
      const { group_id } = areaOf(world, me, body.group_id)
      const { name, device_sn } = body
      const type = Number(body.type)
      if (!name || !device_sn || ![1, 2, 3, 4].includes(type)) throw refuse(400, '请填写完整')
      // Compared with the devices of all users, so one serial number can be bound once in the
      // whole world.
      if (world.fieldDevices.some((device) => device.device_sn === device_sn)) throw refuse(400, '这台设备已经绑定过了')
      world.fieldDevices.push(newDevice(newId(world), group_id, type, name, device_sn))
    }),
    '/api/deviceOrder': signedIn(({ world, me, body }) => {
      const device = deviceOf(world, me, body.device_id)
      const { min, max, value } = body
      if (device.isOff) throw refuse(400, '设备离线')
      // All three numbers are checked whatever the type, although a gate keeps just max, a sensor
      // min and max, and a pump value. Since value is whole and at most 1, it is either 0 or 1.
      if (![min, max, value].every(isLevel) || min > max || value > 1) throw refuse(400, '设置超出范围')
      if (device.type === 4) settleWater(world, device.group_id)
      if (device.type === 1) device.max = max
      if (device.type === 2) Object.assign(device, { min, max })
      if (device.type === 4) device.value = value
    }),
    '/api/monitor': signedIn(({ world, me, body }) => ({ value: waterAt(world, deviceOf(world, me, body.device_id)) })),

    '/api/weather': signedIn(({ world, me, body }) => ({
      now: forecast(areaOf(world, me, body.group_id).group_id).now,
    })),
    '/api/dayWeather': signedIn(({ world, me, body }) => ({
      hourly: forecast(areaOf(world, me, body.group_id).group_id).hourly,
    })),
    '/api/weekWeather': signedIn(({ world, me, body }) => ({
      daily: forecast(areaOf(world, me, body.group_id).group_id).daily,
    })),

    // Visitors of a farm see its fields through the same cameras.
    '/api/farmCamera': ({ world, body, request }) => {
      const { farm_user_id } = find(world.farms, 'farm_id', body.farm_id, '农场不存在')
      const areas = world.fieldAreas.filter(({ user_id }) => user_id === farm_user_id).map(({ group_id }) => group_id)
      return world.fieldDevices
        .filter(({ type, group_id }) => type === 3 && areas.includes(group_id))
        .map((camera) => told(camera, request))
    },
    '/api/ptzcontrol': ({ world, body }) => {
      const camera = cameraOf(world, body.device_id)
      const view = viewOf(camera)
      if (body.command === 'zoomout') view.zoom = Math.min(4, view.zoom + 0.5)
      if (body.command === 'zoomin') view.zoom = Math.max(1, view.zoom - 0.5)
      // The direction reached by now becomes the new starting point, so the next movement is
      // counted from here without a jump. A zoom command therefore also ends a turn that was going
      // on.
      camera.view = { ...view, moves: body.command, at: Date.now() }
    },
    'GET /api/cameraPicture/:device': ({ world, params }) => cameraPage(cameraOf(world, params.device).name),
    'GET /api/cameraPicture/:device/view': ({ world, params }) => viewOf(cameraOf(world, params.device)),
  },
}
