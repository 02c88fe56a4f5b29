import { DeviceError } from './system'

export interface Position {
  latitude: number
  longitude: number
}

/** Where the phone is now, in WGS-84. The error's text contains "auth" when the user does not allow it. */
export const currentPosition = () =>
  new Promise<Position>((found, fail) =>
    navigator.geolocation.getCurrentPosition(
      ({ coords: { latitude, longitude } }) => found({ latitude, longitude }),
      ({ code }) =>
        fail(new DeviceError(`getLocation:fail ${['', 'auth deny', 'no position', 'timeout'][code]}`, code)),
      { timeout: 15_000, maximumAge: 30_000 },
    ),
  )
