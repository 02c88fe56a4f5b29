import { getStore, removeStore, setStore, toast, upload } from '@/host'
import { apiRequest } from './api'
import { HandledError } from './failures'
import { settings } from './settings'

/** The main server's leave to put files into the object storage. */
interface UploadCredential {
  policy: string
  x_oss_signature_version: string
  x_oss_credential: string
  x_oss_date: string
  signature: string
  security_token: string
  oss_bucket_url: string
  /** Unix seconds. */
  expiration: number
}

interface LocalFile {
  path: string
  folder: string
  /** Place among the files that are sent together. */
  index: number
  extension: string
}
type Send = (file: LocalFile, onProgress?: (percent?: number) => void) => { done: Promise<string>; abort(): void }

/** A place that keeps files and gives each an address. It is asked anew for all that is sent together. */
export type FileStore = () => Promise<Send>

declare module './api' {
  interface Services {
    '/api/system/oss/credential': () => UploadCredential
  }
}
declare module '@/host/storage' {
  interface Stored {
    global_ossToken_AliYun: UploadCredential
  }
}

async function fetchUploadCredential() {
  const address = settings.UPLOAD_CREDENTIAL_PATH as '/api/system/oss/credential'
  const { code, data, message } = await apiRequest(address, {}, { tell: 'never' })
  if (code !== 200 || !data) {
    toast(message || '上传失败')
    throw new HandledError(`no upload credential: ${code}`)
  }
  setStore('global_ossToken_AliYun', data)
  return data
}

/** The credential of an earlier upload while it holds, else a new one. */
async function uploadCredential() {
  const kept = getStore('global_ossToken_AliYun')
  return kept && Date.now() < kept.expiration * 1000 ? kept : fetchUploadCredential()
}

const twoDigits = (value: number) => String(value % 100).padStart(2, '0')

/** A name that no other upload has: the day, the user, chance and the file's place among those sent together. */
function objectKey(folder: string, index: number, extension: string) {
  const now = new Date()
  const day = [now.getFullYear(), now.getMonth() + 1, now.getDate()].map(twoDigits).join('')
  const chance = 10_000 + Math.floor(Math.random() * 90_000)
  return `${folder}/10${day}${getStore('user_id')}${chance}${index + 1}${extension && `.${extension}`}`
}

/** Sends files to the object storage with the credential of the day. */
export const objectStorage: FileStore = async () => {
  const credential = await uploadCredential()
  return ({ path, folder, index, extension }, onProgress) => {
    const key = objectKey(folder, index, extension)
    const { done, abort } = upload({
      url: credential.oss_bucket_url,
      filePath: path,
      name: 'file',
      formData: {
        key,
        policy: credential.policy,
        'x-oss-signature-version': credential.x_oss_signature_version,
        'x-oss-credential': credential.x_oss_credential,
        'x-oss-date': credential.x_oss_date,
        'x-oss-signature': credential.signature,
        'x-oss-security-token': credential.security_token,
        success_action_status: '200',
        name: 'file',
      },
      timeout: 30 * 60_000,
      onProgress,
    })
    const address = done.then(({ statusCode }) => {
      if (statusCode !== 200) {
        removeStore('global_ossToken_AliYun') // the phone's clock may be behind; the next try asks anew
        throw new Error(`the object storage answered ${statusCode}`)
      }
      return `${credential.oss_bucket_url}/${key}`
    })
    return { done: address, abort }
  }
}

/** Tells whether a picture's address lies in the app's own bucket. */
export function isOssImage(address: string) {
  try {
    const bucket = new URL(settings.OSS_BUCKET_URL)
    const { origin, pathname } = new URL(address)
    return origin === bucket.origin && pathname.startsWith(`${bucket.pathname.replace(/\/$/, '')}/`)
  } catch {
    return false
  }
}
