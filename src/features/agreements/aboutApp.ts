/*
 * Builds the page about the app from a heading and two paragraphs, with the operator's name taken
 * from the settings.
 */
import { settings } from '@/utils/settings'
import { textPage } from './textPage'

export default textPage(
  [
    { heading: '（关于禾川汇）' },
    `${settings.OPERATOR_NAME}是一家服务乡村的互联网公司。我们开发和运营的“禾川汇”，把云上耕种、自媒体、农产品和农业旅游汇集在一起：城里的家庭可以认购一块地，看着庄稼长大；农场和村庄可以讲述自己的故事，把新鲜的农产品卖到全国，迎接远方的客人。我们希望用一部手机连起城市与乡村，为乡村振兴出一份力。`,
    '让好土地被看见，让好收成有人等。',
  ],
  { indented: true },
)
