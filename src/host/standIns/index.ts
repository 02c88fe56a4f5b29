export * from './files'
export * from './scanner'
export * from './signIn'
export * from './wechat'
