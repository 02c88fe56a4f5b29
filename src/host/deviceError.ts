/** Something that only the phone can do went wrong; `errMsg` says what, `code` is the service's own. */
export class DeviceError extends Error {
  constructor(
    readonly errMsg: string,
    readonly code?: number,
  ) {
    super(errMsg)
  }
}
