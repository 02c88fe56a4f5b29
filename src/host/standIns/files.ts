import { DeviceError } from '../deviceError'
import { confirm, toast } from '../dialogs'
import { systemInfo } from '../system'

/** An iPhone opens its share sheet only within some seconds of a tap: what took longer asks for one more. */
async function share(file: File) {
  const open = () =>
    navigator.share({ files: [file] }).then(
      () => '',
      ({ name }: Error) => name,
    )
  let fault = await open()
  if (fault === 'NotAllowedError') fault = (await confirm('', '文件已经准备好', '打开')) ? await open() : 'AbortError'
  if (fault) throw new DeviceError(`handOver:fail ${fault === 'AbortError' ? 'cancel' : fault}`)
}

export async function handOver(file: File) {
  if (navigator.userAgent.includes('; wv)')) {
    toast('这里还不能保存文件') // Android's web views ignore downloads
    throw new DeviceError('handOver:fail cancel')
  }
  // Where an iPhone puts its downloads is hard to find; its share sheet offers to open and to save.
  if (systemInfo().platform === 'ios' && navigator.canShare?.({ files: [file] })) return share(file)
  Object.assign(document.createElement('a'), { href: URL.createObjectURL(file), download: file.name }).click()
}
