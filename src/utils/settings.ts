const env = import.meta.env
const origin = location.origin
const socket = (address: string) => address.replace(/^http/, 'ws')
/** An address that a path is put behind. */
const bare = (address?: string) => address?.replace(/\/+$/, '')

/**
 * Everything that differs from one installation to the next. A value comes from the environment
 * (`VITE_BASE_URL=https://… npm run build`); without one, the services that the app is tried with serve.
 */
const base = bare(env.VITE_BASE_URL) || origin
const chat = bare(env.VITE_IM_BASE_URL) || `${origin}/im`

export const settings = {
  BASE_URL: base,
  IM_BASE_URL: chat,
  IM_WS_URL: `${socket(chat)}/api/chat/ws`,
  ORDER_FOOD_BASE_URL: `${base}/orderfood`,
  ORDER_FOOD_WS_URL: `${socket(base)}/orderfood/api/order/ws`,
  VILLAGE_CHAT_WS_URL: socket(env.VITE_VILLAGE_CHAT_WS_URL || `${origin}/village-chat`),
  IMAGE_BASE_URL: `${base}/images/applet_image/image`,
  /** Compared with the version that the server has under review. */
  APP_VERSION: '1.0.5',

  // Who runs the app, as the agreements name it.
  OPERATOR_NAME: env.VITE_OPERATOR_NAME || '禾川汇示例科技有限公司',
  OPERATOR_ADDRESS: env.VITE_OPERATOR_ADDRESS || '四川省成都市示例区示例路 1 号',
  OPERATOR_PHONE: env.VITE_OPERATOR_PHONE || '028-00000000',
  OPERATOR_EMAIL: env.VITE_OPERATOR_EMAIL || 'service@example.com',
  /** Where the makers of the software that the app carries say what they do with data. */
  WECHAT_SDK_POLICY_URL: env.VITE_WECHAT_SDK_POLICY_URL || 'https://example.com/wechat-sdk-privacy',
  DEVICE_ID_SDK_POLICY_URL: env.VITE_DEVICE_ID_SDK_POLICY_URL || 'https://example.com/device-id-sdk-privacy',

  MAP_SERVICE_URL: bare(env.VITE_MAP_SERVICE_URL) || `${origin}/map`,
  MAP_TILES_URL: env.VITE_MAP_TILES_URL || `${origin}/map/tiles/{z}/{x}/{y}.svg`,
  MAP_KEY: env.VITE_MAP_KEY || 'AAAAA-AAAAA-AAAAA-AAAAA-AAAAA-AAAAA',

  UPLOAD_CREDENTIAL_PATH: env.VITE_UPLOAD_CREDENTIAL_PATH || '/api/system/oss/credential',
  OSS_BUCKET_URL: bare(env.VITE_OSS_BUCKET_URL) || `${origin}/bucket`,
  /** Where the pages of cameras lie that aren't on the app's own servers, joined by commas. */
  CAMERA_URLS: env.VITE_CAMERA_URLS?.split(',').filter(Boolean) ?? [],
  PAYMENT_URL: bare(env.VITE_PAYMENT_URL) || `${origin}/payments`,

  /** Where links to a plot that somebody gives away begin. */
  PASSON_LINK_BASE: bare(env.VITE_PASSON_LINK_BASE) || base,

  MINI_PROGRAM_ID: env.VITE_MINI_PROGRAM_ID || '',
  SHARE_WEB_URL: env.VITE_SHARE_WEB_URL || base,
  APP_STORE_ID: env.VITE_APP_STORE_ID || '',
  APP_STORE_URL: bare(env.VITE_APP_STORE_URL) || '',
  ANDROID_PACKAGE_NAME: env.VITE_ANDROID_PACKAGE_NAME || '',
  /** Of the platform itself, for people who can't agree with a farm. */
  CUSTOMER_SERVICE_PHONES: (env.VITE_CUSTOMER_SERVICE_PHONES || '138-0000-0000,028-0000-0000').split(','),
  INSTALL_CHANNEL: env.VITE_INSTALL_CHANNEL || '',
}

/** A picture that lies on the servers, such as "empty.png". */
export const serverIcon = (name: string) => `${settings.IMAGE_BASE_URL}/icon/${name}`
