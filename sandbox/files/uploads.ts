import { now, refuse, signedIn, type Domain, type World } from '../domain.ts'

declare module '../domain.ts' {
  interface World {
    /** Uploaded files by their key. */
    files: Map<string, Blob>
    /** Policies under which files may still be uploaded, with the second in which they end. */
    policies: Map<string, number>
  }
}

const bucket = (request: Request) => `${new URL(request.url).origin}/bucket`
const fields = [
  'policy',
  'x-oss-signature-version',
  'x-oss-credential',
  'x-oss-date',
  'x-oss-signature',
  'x-oss-security-token',
]

/** Keeps a file that came to the main server; the answer is its address. */
function keep(world: World, request: Request, file: Blob) {
  const key = file.type.replace('/', `/${crypto.randomUUID()}.`) // image/… .png
  world.files.set(key, file)
  return `${bucket(request)}/${key}`
}

export const uploads: Domain = {
  seed: () => ({ files: new Map(), policies: new Map() }),

  services: {
    '/api/system/oss/credential': ({ world, request }) => {
      const policy = btoa(crypto.randomUUID())
      const expiration = now() + 3600
      world.policies.set(policy, expiration)
      return {
        policy,
        x_oss_signature_version: 'OSS4-HMAC-SHA256',
        x_oss_credential: 'sandbox/20250101/cn/oss/aliyun_v4_request',
        x_oss_date: new Date().toISOString().replace(/[-:]|\.\d+/g, ''),
        signature: 'signed',
        security_token: 'token',
        oss_bucket_url: bucket(request),
        expiration,
      }
    },

    '/bucket': ({ world, body }) => {
      const isComplete = fields.every((name) => body[name]) && body.key && body.file instanceof Blob
      if (!isComplete || !(world.policies.get(body.policy)! > now()))
        return new Response('AccessDenied', { status: 403 })
      world.files.set(body.key, body.file)
      return new Response(null, { status: body.success_action_status === '200' ? 200 : 204 })
    },

    'GET /bucket/:key{.+}': ({ world, params }) => {
      const file = world.files.get(params.key)
      return file
        ? new Response(file, { headers: { 'Content-Type': file.type } })
        : new Response('NoSuchKey', { status: 404 })
    },

    // The picture comes as a data URL: from somebody who is signed in, or in a form beside the file itself.
    '/api/imageUpload': ({ world, me, body, request }) => {
      if (!me && !(body.file instanceof Blob)) throw refuse(401, '请先登录')
      const [, type, text] = /^data:(image\/\w+);base64,(.+)$/.exec(body.base64) ?? []
      if (!text) throw refuse(400, '图片格式错误')
      const bytes = Uint8Array.from(atob(text), (sign) => sign.charCodeAt(0))
      return { imgaes: keep(world, request, new Blob([bytes], { type })) }
    },
    '/api/videoUpdate': signedIn(({ world, body, request }) => {
      if (!(body.file instanceof Blob)) throw refuse(400, '视频上传失败')
      return { url: keep(world, request, body.file) }
    }),
  },
}
