/*
 * Signs people in by text message, password, phone number or WeChat, registers accounts and sets
 * passwords. The mobile number is the key throughout: `owner` finds the user by it. Where nobody
 * has it, the SMS and one-click ways register an account, while the password and mini program ways
 * answer without one, through `welcome`.
 */
import { refuse, signedIn, type Domain, type User, type World } from '../domain.ts'
import { changePassword, signIn, useSms } from './people.ts'

const owner = (world: World, mobile: unknown) => world.users.find((user) => user.mobile === String(mobile))

/** A new account has no password yet, and none that is typed fits. */
function register(world: World, mobile: unknown, weChat = { openid: '', unionid: '' }) {
  // Eleven digits, the second from 3 to 9: 13800001001 passes, 12800001001 doesn't.
  if (!/^1[3-9]\d{9}$/.test(String(mobile))) throw refuse(400, '手机号格式错误')
  // One above the highest id: after 120 comes 121, with role_id 50_121. There must be a user
  // already, as the maximum of nothing is -Infinity.
  const user_id = Math.max(...world.users.map((user) => user.user_id)) + 1
  const user: User = {
    user_id,
    role_id: user_id + 50_000,
    mobile: String(mobile),
    password: '',
    ...weChat,
    user_name: `禾友${String(mobile).slice(-4)}`,
    header: '',
    info: '',
    sex: '',
    birthday: '',
    province_id: 0,
    city_id: 0,
    wallet: { balance: 0, balance_nd: 0 },
  }
  world.users.push(user)
  return user
}

function account(world: World, user: User) {
  // The flat record is split: three fields stay on top, the rest goes under `role_info`.
  const { token, role_id, openid, ...role_info } = signIn(world, user)
  return { token, role_id, openid, role_info }
}
/** The answer to a sign-in; without a user it lacks the account. */
const welcome = (world: World, user?: User) => (user ? account(world, user) : { role_id: 0, role_info: null })

function signInBySms(world: World, { mobile, code }: { mobile: unknown; code: unknown }) {
  // Comes first, so that a code that is refused here neither signs in nor registers anybody. Scene
  // 3 is signing in, 2 is setting a password.
  useSms(world, { mobile: String(mobile), scene: 3, code: String(code) })
  return account(world, owner(world, mobile) ?? register(world, mobile))
}

/** Who uses WeChat on a phone: its number is the code. Everybody has one, also without an account here. */
const weChatUser = (world: World, code: unknown) => {
  const { openid, unionid } = owner(world, code) ?? {}
  // An account registered without WeChat holds '' here, which `||` replaces and `??` would keep.
  return { openid: openid || `openid-of-${code}`, unionid: unionid || `unionid-of-${code}` }
}

function setPassword(world: World, user: User | undefined, body: { password: string; sms_code: unknown }) {
  if (!user) throw refuse(400, '该手机号还没有注册')
  // 8 to 16 printable ASCII characters without spaces, at least one of them a letter: 'abc12345'
  // passes, '12345678' doesn't. Checked before the code is used, so a bad password doesn't cost
  // one.
  if (!/^(?=.*[a-z])[!-~]{8,16}$/i.test(body.password)) throw refuse(400, '密码格式错误')
  useSms(world, { mobile: user.mobile, scene: 2, code: String(body.sms_code) })
  changePassword(world, user, body.password)
}

export const signingIn: Domain = {
  services: {
    '/api/login/loginSms': ({ world, body }) => signInBySms(world, body),
    '/api/loginSms': ({ world, body }) => {
      const { token, openid, role_info } = signInBySms(world, body)
      return { user_info: { ...role_info, token }, openid }
    },
    '/api/login/loginPassword': ({ world, body }) => {
      const user = owner(world, body.mobile)
      // An account without a password is refused explicitly, since a typed '' would otherwise
      // equal the stored one.
      if (user && (!user.password || user.password !== body.password)) throw refuse(400, '手机号或密码错误')
      return welcome(world, user)
    },
    '/api/login/app/oneClickLogin': ({ world, body }) => {
      if (!body.open_id || body.open_id !== body.access_token) throw refuse(400, '本机号码验证失败')
      return welcome(world, owner(world, body.open_id) ?? register(world, body.open_id))
    },
    '/api/login/app/loginWeChat': ({ world, body }) => {
      const user = owner(world, body.code)
      // An openid gets into an account through loginWeChat or registerWeChat below; before that, a
      // known number isn't enough here.
      if (!user?.openid) throw refuse(400, '该微信账号还没有注册')
      return welcome(world, user)
    },

    // The mini program's way: the number bound to the WeChat account.
    '/api/wechat/getSessionKey': ({ world, body }) => ({
      session_key: `session-of-${body.code}`,
      ...weChatUser(world, body.code),
    }),
    '/api/wechat/decryptData': ({ body }) => {
      if (!/^session-of-\d/.test(body.session)) throw refuse(400, '手机号解密失败')
      return { phoneNumber: body.encryptedData }
    },
    '/api/login/loginWeChat': ({ world, body }) => {
      const user = owner(world, body.mobile || body.code)
      if (user) Object.assign(user, weChatUser(world, body.code)) // from now on WeChat knows them in the app too
      return welcome(world, user)
    },
    '/api/login/registerWeChat': ({ world, body }) => {
      // `register` doesn't look for duplicates itself, so this check has to precede it.
      if (owner(world, body.mobile)) throw refuse(400, '该手机号已经注册')
      return welcome(world, register(world, body.mobile, weChatUser(world, body.mobile)))
    },

    '/api/login/passwordUpdate': signedIn(({ world, me, body }) => setPassword(world, me, body)),
    '/api/login/retrievePassword': ({ world, body }) => setPassword(world, owner(world, body.mobile), body),
  },
}
