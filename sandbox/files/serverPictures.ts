/*
 * Draws the pictures of the image host as SVG text and keeps them in one table by their path
 * there. Small helpers turn an emoji, a few words or two colours into a whole drawing; iconFolder
 * and imgFolder are built from them, and inFolder puts the folder in front of each file name. The
 * drawings are made once, while the module loads, so a request costs no more than a lookup by
 * name. For the same reason the helpers have to stand above the two folders that call them, and an
 * error thrown in any drawing stops the module from loading.
 */
import {
  accent,
  blue,
  box,
  dark,
  disc,
  emblem,
  emoji,
  emptyScene,
  fade,
  green,
  halfCoupon,
  icon,
  icons,
  middle,
  onDisc,
  pale,
  picture,
  red,
  series,
  shape,
  stamp,
  stretching,
  text,
  weak,
  white,
  wordmark,
} from '../../scripts/draw.mjs'
import { drawScene } from './scene.ts'

/**
 * The emoji gets a square of its own size, 160 unless told otherwise. Where series draws with it,
 * it is wrapped as (it) => thing(it): series also hands over the key, and if thing were passed
 * directly, it would take that key, such as the 1 of country-image1.png, for the size.
 */
const thing = (character: string, size = 160) => picture(size, size, emoji(character, size))
/**
 * Puts one finished drawing under several file names, as an object to be spread into a folder:
 * same(d, 'a.png', 'b.png') gives { 'a.png': d, 'b.png': d }. The drawing is an argument, so it is
 * made once however many names share it.
 */
const same = (drawing: string, ...files: string[]) => Object.fromEntries(files.map((file) => [file, drawing]))
/**
 * Makes x the left edge of the words instead of their middle, by changing the finished SVG text.
 * This relies on text() writing "middle" in double quotes; if that changed, nothing would fail,
 * but the words would be centred on x again. Only the first match is replaced, which is enough for
 * a single piece of text. The replacements of "700" by "400" further down work the same way, to
 * get a lighter weight.
 */
const left = (words: string, x: number, y: number, size: number, fill: string) =>
  text(words, x, y, size, fill).replace('"middle"', '"start"')

/** A ground that runs from one colour to another, with soft circles in its corners. */
const plate =
  (radius: number) =>
  (width: number, height: number, from: string, to: string, ...parts: string[]) =>
    stretching(
      width,
      height,
      `<defs>${fade('plate', from, to)}<clipPath id="edge">${box(0, 0, width, height, radius, white)}</clipPath></defs>`,
      `<g clip-path="url(#edge)">`,
      box(0, 0, width, height, 0, 'url(#plate)'),
      disc(width * 0.9, height * 0.15, width * 0.2, white, 'opacity=".16"'),
      disc(width * 0.08, height * 0.8, width * 0.13, white, 'opacity=".14"'),
      '</g>',
      ...parts,
    )
/**
 * With square corners, for the backgrounds of pages and their heads. The circles of a plate are
 * cut off at its edge, while the parts passed in come after the clipped group and are not held by
 * it. A part with a gradient of its own needs another id than 'plate', as ids count for the whole
 * SVG.
 */
const ground = plate(0)
/**
 * The same plate with corners of radius 24. On a card 702 wide the upper circle has its middle at
 * 631.8 and a radius of 140.4, so it would reach 772.2; the clip path cuts it along the rounded
 * edge.
 */
const card = plate(24)

/** A whole coupon: its button stands to the right of the dashed line. */
const coupon = (paper: string, edge: string) =>
  stretching(
    702,
    220,
    shape(
      'M20 1H510A14 14 0 0 0 538 1H682A19 19 0 0 1 701 20V200A19 19 0 0 1 682 219H538A14 14 0 0 0 510 219H20A19 19 0 0 1 1 200V20A19 19 0 0 1 20 1Z',
      paper,
      `stroke="${edge}" stroke-width="2"`,
    ),
    shape('M524 28V192', 'none', `stroke="${edge}" stroke-width="3" stroke-dasharray="8 8"`),
  )

/**
 * Takes sign and colour as one pair, because series hands over each table value as a single
 * argument. TypeScript reads the rows of that table as string[], hence the cast where it is used;
 * a row without a colour would therefore not be noticed by the type check. The y of 65 is the
 * baseline of the letters, which is why it lies below the middle of the disc at 48.
 */
const firstSign = ([sign, colour]: [string, string]) =>
  picture(96, 96, disc(48, 48, 46, colour), text(sign, 48, 65, 48, white))

const label = (words: string, from: string, to: string) => {
  // Each character gets 26 for a type size of 24, and 28 more are left for the margins: two
  // characters make a label 80 wide, seven make one of 210. That fits Chinese characters, which
  // are as wide as they are high; Latin letters would leave a good deal of room. length counts
  // UTF-16 units, so an emoji would count at least twice when it lies outside the basic plane.
  const width = words.length * 26 + 28
  return picture(
    width,
    44,
    `<defs>${fade('label', from, to)}</defs>`,
    shape(`M0 10A10 10 0 0 1 10 0H${width}V22A22 22 0 0 1 ${width - 22} 44H0Z`, 'url(#label)'),
    text(words, width / 2, 31, 24, white),
  )
}

/** A list of reasons, each with its own picture. */
const reasons = (title: string, rows: [string, string, string][]) =>
  picture(
    750,
    150 + rows.length * 190,
    text(title, 375, 84, 40, dark),
    ...rows.map(([character, head, line], i) => {
      // Rows start 190 apart and their boxes are 166 high, which leaves a gap of 24. With four
      // rows the last box runs from 700 to 866 in a picture 910 high, so the height above has to
      // grow by the same 190 for each row. The other positions in the row are counted from top:
      // disc and emoji share the middle at top + 83.
      const top = 130 + i * 190
      return [
        box(24, top, 702, 166, 24, white),
        disc(122, top + 83, 56, '#fff1dc'),
        emoji(character, 80, 82, top + 43),
        left(head, 210, top + 74, 34, dark),
        left(line, 210, top + 120, 26, weak).replace('"700"', '"400"'),
      ].join('')
    }),
  )

/** What a finger should find next, in white on the darkened page. */
const guide = ([words, turn]: [string, number]) =>
  picture(
    560,
    220,
    `<g transform="rotate(${turn} 280 60)">${icon('arrow-bend-right-up', white, 110, 225, 5)}</g>`,
    text(words, 280, 176, 40, white),
  )

/**
 * The place in this list is the level, counted from 0, and it ends up in the file names: the first
 * entry draws badgeLv0.png, the last one badgeLv5.png. Moving an entry therefore changes which
 * colours and which plant a level shows. levelBadge has a list of icons in the same order, so a
 * new level needs an entry there too; without it the name asked for would be 'undefined-fill'.
 */
const levels = [
  { from: '#86cb2a', to: '#29b7ae', grows: '🌰' },
  { from: '#2BC767', to: '#11B5C2', grows: '🌱' },
  { from: '#16C2BE', to: '#7D87ED', grows: '🪴' },
  { from: '#6487FD', to: '#C569E5', grows: '🌳' },
  { from: '#F85A55', to: '#F05CB4', grows: '🌾' },
  { from: '#FD8023', to: '#FEB311', grows: '👑' },
]
/**
 * Takes its colours from the caller and not from levels, so that the same badge can also be drawn
 * in grey or half transparent for levels shown as not active. more holds further attributes for
 * the disc. The radius of 54 leaves 2 on each side of the 112 square, just enough for the outer
 * half of the white line, 4 wide, that caroIconAct passes in. The icon, 68 wide and placed at 22,
 * has its middle at 56 like the disc.
 */
const levelBadge = (from: string, to: string, level: number, more = '') =>
  picture(
    112,
    112,
    `<defs>${fade('level', from, to)}</defs>`,
    disc(56, 56, 54, 'url(#level)', more),
    icon(['acorn', 'plant', 'potted-plant', 'tree', 'grains', 'crown'][level] + '-fill', white, 68, 22, 22),
  )
/**
 * Draws one file for each level. Object.entries turns the list into pairs with the keys '0' to
 * '5', and series needs an object with such keys to fill in the # of the file name. The key
 * arrives as a string, so Number turns it back into the index that levelBadge expects. For
 * caroBg#.png, level 3 gives caroBg3.png with the colours from #6487FD to #C569E5.
 */
const ofLevels = (file: string, draw: (look: (typeof levels)[number], level: number) => string) =>
  series(file, Object.fromEntries(Object.entries(levels)), (look, level) => draw(look, Number(level)))

/**
 * The keys are the names under which the pictures are asked for, so they have to keep their exact
 * spelling and ending, even where a word looks misspelt or a .png holds SVG; a name that isn't
 * found is answered with 404. Spread objects overwrite earlier keys without a warning, so a name
 * used twice shows the later drawing. Numbered series list just the keys that get a picture:
 * oederstatus#.png has 3 and 5 but no 4.
 */
const iconFolder = {
  ...same(picture(88, 88, disc(44, 44, 40, accent, 'opacity=".13"')), 'tb0.png', 'tb1.png', 'tb2.png', 'tb3.png'),
  'logo-active.svg': picture(256, 256, emblem()),
  'logon1.png': picture(256, 256, emblem()),
  'gaunyuwom.png': picture(256, 256, emblem()),
  'qrcode.png': picture(280, 280, box(0, 0, 280, 280, 44, white), `<g transform="translate(12 12)">${emblem()}</g>`),
  'shareLogo.png': picture(
    500,
    400,
    drawScene('share', 500, 400),
    box(90, 56, 320, 112, 56, white, 'opacity=".92"'),
    `<svg x="106" y="64" width="288" height="96">${wordmark('#4a3a22')}</svg>`,
  ),
  'dadevUrav.png': picture(132, 60, text('农场', 66, 42, 32, '#5c3a0a').replace('"700"', '"400"')),
  'dadevUrav-active.png': picture(132, 60, text('农场', 56, 44, 38, dark), icon('leaf-fill', green, 34, 96, 2)),
  ...same(
    picture(200, 200, box(0, 0, 200, 200, 0, '#ffe3b8'), icon('user-fill', white, 150, 25, 32)),
    'morentou.png',
    'default_avatar.jpg',
  ),
  'villageDefaultHeader.png': drawScene('village', 750, 750),

  ...series(
    '#.svg',
    {
      'empty-active': '🎪',
      'empty-address': '🏠',
      'empty-asset': '🌱',
      'empty-card': '💳',
      'empty-collect': '⭐',
      'empty-fans': '👨‍🌾',
      'empty-farmer': '👩‍🌾',
      'empty-msg1': '📭',
      'empty-order': '📦',
      'empty-rank': '🏆',
      'empty-record': '📒',
      'empty-search': '🔍',
      'empty-shop': '🛒',
      'empty-space': '📷',
      'empty-ticket': '🎫',
    },
    emptyScene,
  ),
  'empty.png': emptyScene('🍃'),
  'empty-notData.png': emptyScene('📋'),

  // The member's own page.
  ...icons(accent, {
    'mime_dzf.svg': 'wallet-duotone',
    'mime_dfh.svg': 'package-duotone',
    'mime_dsh.svg': 'truck-duotone',
    'mime_dpj.svg': 'chat-centered-dots-duotone',
    'mime_sale.png': 'arrow-u-up-left-duotone',
    'user_mine_activity.png': 'confetti-duotone',
    'user_mine_discount.png': 'ticket-duotone',
    'user_mine_accountBook.png': 'notebook-duotone',
  }),
  ...icons(green, {
    'user_mine_property.png': 'plant-duotone',
    'user_mine_enter.png': 'storefront-duotone',
    'user_mine_reserve.png': 'fork-knife-duotone',
  }),
  ...icons('#f2776b', { 'user_mine_card.png': 'gift-duotone' }),
  ...icons(blue, { 'user_mine_address.png': 'map-pin-duotone' }),
  'recruitment.png': card(
    702,
    180,
    '#8fd774',
    '#4fae45',
    left('入驻禾川，好货直达城里', 40, 82, 38, white),
    left('开网上农场，接餐厅预订，招云耕伙伴', 40, 130, 25, white),
    emoji('👨‍🌾', 140, 540, 24),
  ),
  'bean.png': thing('🫘'),
  'bean_new.png': thing('🫘', 64),
  'balance2.png': card(702, 320, '#ffbe4a', '#fd9a33'),
  'exchange.png': card(
    702,
    400,
    '#ffbe4a',
    '#f98a2e',
    `<svg x="48" y="44" width="96" height="96" viewBox="0 0 256 256">${emblem(accent, [white, white])}</svg>`,
    left('禾川汇兑换卡', 164, 108, 44, white),
    emoji('🎁', 190, 470, 176),
  ),

  // Marks and arrows.
  ...icons(weak, {
    't1.png': 'caret-right-bold',
    'jiantou1.png': 'caret-right-bold',
    'right-gray.png': 'caret-right-bold',
    'xiabiao.png': 'caret-down-bold',
    'shabiao.png': 'caret-up-bold',
    'search.png': 'magnifying-glass',
    'sou.png': 'magnifying-glass',
    'edit.png': 'pencil-simple-line',
    'bianji.png': 'pencil-simple-line',
    'farmInp.png': 'pencil-simple-line',
    'history.png': 'clock-counter-clockwise',
    'propertyrecord.png': 'clock-counter-clockwise',
    'location-gray.png': 'map-pin',
    'dw.png': 'map-pin',
    'z1.png': 'clock',
    'z2.png': 'map-pin',
    'enter1.png': 'note-pencil',
    'enter2.png': 'identification-badge',
  }),
  ...icons(middle, { 'dj2.png': 'arrows-left-right', 'locked.png': 'lock-simple', 'saoma.png': 'scan' }),
  ...icons(dark, { 'enter1-active.png': 'note-pencil-fill', 'enter2-active.png': 'identification-badge-fill' }),
  ...icons(pale, { 'uncheked.png': 'circle', 'Group.png': 'circle', 'close-gray.png': 'x-circle-fill' }),
  ...icons(accent, {
    'checked.png': 'check-circle-fill',
    'Group1.png': 'check-circle-fill',
    'add.png': 'plus-circle-fill',
    'right-origin.png': 'caret-right-bold',
    'order_address.png': 'map-pin-fill',
    'dingw.png': 'map-pin-fill',
    'order_time.png': 'clock-countdown-fill',
    'balanceIcon.png': 'credit-card-fill',
    'sangedian.png': 'dots-three-circle-fill',
    'wangljil.png': 'list-bullets-bold',
  }),
  ...icons(green, {
    'right-green.png': 'caret-right-bold',
    'windmill.png': 'windmill-fill',
    'release1.png': 'leaf-fill',
    'dui.png': 'check-circle-fill',
    'success.png': 'check-circle-fill',
  }),
  ...icons(red, { 'error.png': 'x-circle-fill' }),
  ...icons(white, {
    'qianbao.png': 'wallet-fill',
    'danmu.png': 'megaphone-simple-fill',
    'location-white.png': 'map-pin-fill',
    'xcode.png': 'x-circle',
  }),
  'wx.svg': onDisc('wechat-logo-fill', '#4fc15b'),
  'zaoxiang.png': onDisc('camera-fill', accent, white, 64),
  'sc.png': onDisc('x-bold', '#5a5f66', white, 64),
  'play.png': onDisc('play-fill', 'rgba(0,0,0,.45)'),
  'shangc.png': icon('camera-plus', '#a9b0b7'),
  'badgeFarmHead.png': onDisc('barn-fill', '#ff6b6b'),
  'farmDynamic.png': label('农场', '#7cc95f', green),
  'authenticated.png': label('已认证', '#ffbe4a', '#fd9a33'),
  'himselfTips.png': label('到店自提更新鲜', '#7cc95f', green),
  'taskText.png': thing('🎁', 72),
  'market_top.png': thing('🌱', 64),
  ...series('msg_#.svg', { tz: 'bell', wl: 'truck', xm: 'plant', hd: 'confetti', nc: 'barn' }, (name, key) =>
    onDisc(`${name}-fill`, { tz: accent, wl: blue, xm: green, hd: '#f2776b', nc: '#8d8be0' }[key]!),
  ),

  // Banks and couriers go by a sign of their name.
  ...series(
    '#.png',
    {
      ABC: ['农', '#2f9c82'],
      BOC: ['中', '#c2484f'],
      PSBC: ['邮', '#3d8f5b'],
      ICBC: ['工', '#cf5454'],
      CCB: ['建', '#3f78b9'],
      CMB: ['招', '#c9504a'],
      HXB: ['华', '#d06a4d'],
      SPDB: ['浦', '#4470a8'],
      COMM: ['交', '#4b6cb0'],
      CIB: ['兴', '#3c7fb5'],
      CMBC: ['民', '#4c9a78'],
      CITIC: ['信', '#cc5b52'],
      GDRCC: ['粤', '#5b9a48'],
      jdExp: ['京', '#d65a50'],
      stExp: ['申', '#e08a3c'],
      sfExp: ['顺', '#55585e'],
      ytExp: ['圆', '#7b62b5'],
      ydExp: ['韵', '#d9a431'],
      ztExp: ['中', '#4682c4'],
      bsExp: ['百', '#5c78b8'],
      jtExp: ['极', '#d2605a'],
      yzExp: ['邮', '#3d8f5b'],
    },
    firstSign as (look: string[]) => string,
  ),
  'other-bank.png': onDisc('bank-fill', '#8b95a0'),
  'universalExp.png': onDisc('truck-fill', accent),

  // Coupons.
  'eq1.png': halfCoupon('#ffbe4a', '#fd9a33'),
  'eqright.png': picture(
    482,
    180,
    shape('M14 0H466A16 16 0 0 1 482 16V164A16 16 0 0 1 466 180H14A14 14 0 0 0 0 166V14A14 14 0 0 0 14 0Z', white),
  ),
  'redCoupons.png': coupon('#fff6ef', '#ffcfae'),
  'ashCoupons.png': coupon('#f5f6f7', '#dcdfe2'),
  ...series(
    'equity#.png',
    { Receive: ['已领取', accent], Overdue: ['已过期', weak], Lapse: ['已失效', weak], Use: ['已使用', weak] },
    stamp as (look: string[]) => string,
  ),
  'couponsListBg.png': card(702, 220, '#fff3df', '#ffe7c6'),
  'couponsTopBg.png': ground(750, 560, '#ffb64d', '#f6f8fa', emoji('🎫', 120, 580, 0)),
  'couponsNumText.png': picture(176, 48, text('我的权益', 88, 37, 36, dark)),
  ...series('conpon#.png', { Dining: 'fork-knife', Store: 'storefront', Activity: 'confetti' }, (name) =>
    icon(name, weak),
  ),
  ...series('conpon#Act.png', { Dining: 'fork-knife', Store: 'storefront', Activity: 'confetti' }, (name) =>
    icon(`${name}-fill`, accent),
  ),
  'pickBigBg.png': ground(750, 1334, '#ffad4a', '#fff1dc', emoji('🎉', 130, 60, 50), emoji('🌾', 130, 560, 50)),
  'pickCouBg.png': picture(
    654,
    540,
    box(0, 0, 654, 540, 32, white),
    box(20, 20, 614, 500, 22, 'none', 'stroke="#ffd699" stroke-width="3"'),
  ),
  'pickCouBtn.png': picture(
    480,
    96,
    `<defs>${fade('button', '#ff9d5c', '#f5663a')}</defs>`,
    box(0, 0, 480, 96, 48, 'url(#button)'),
  ),
  ...series('level#.png', { 1: '#9aa5ae', 2: '#6cb98a', 3: '#5b9fd6', 4: '#a580d8', 5: '#f5a623' }, (colour, level) =>
    picture(160, 160, icon('seal-fill', colour, 160), text(level, 80, 108, 78, white)),
  ),

  // Grounds of pages, heads and cards.
  'moreTop.png': ground(750, 200, '#ffe2b3', '#fff3df'),
  'farmBottomBg.jpg': drawScene('goods', 750, 1334),
  'himselfBg.png': card(654, 130, '#eef8e8', '#dff1d5'),
  'villageMap.png': card(
    702,
    180,
    '#eaf5e4',
    '#d8ecd0',
    shape(
      'M0 120C160 60 300 170 460 96S640 40 702 60M220 0C200 70 270 120 240 180M520 0C560 60 500 120 540 180',
      'none',
      'stroke="#fff" stroke-width="12"',
    ),
  ),
  'qualificationTipsBg.png': picture(
    560,
    640,
    `<defs>${fade('top', '#ffe2b3', white)}</defs>`,
    box(0, 0, 560, 640, 32, white),
    box(0, 0, 560, 260, 32, 'url(#top)'),
  ),
  'roomMask.png': ground(750, 420, '#6b4a2f', '#a97a4c'),
  'exclusiveTop.png': ground(750, 420, '#ffb64d', '#ffd894'),
  'farmIntegralTopBg.png': ground(750, 420, '#ffb64d', '#fd9a33', emoji('🪙', 150, 540, 132)),
  'badgeListTopBg.png': ground(750, 420, '#8fd774', '#4fae45', emoji('🏅', 176, 530, 20)),
  'userBadgeTopBg.png': ground(750, 560, '#5fb9a8', '#3f8f96', emoji('🏅', 180, 530, 260)),
  'farmTabLeft.png': picture(32, 72, shape('M32 0V72H0C18 72 16 0 32 0Z', white)),
  'farmTabRight.png': picture(32, 72, shape('M0 0V72H32C14 72 16 0 0 0Z', white)),
  'r.png': picture(32, 32, shape('M0 0V32H32A32 32 0 0 1 0 0Z', white)),
  ...series('country-image#.png', { 1: '🏡', 2: '🌳', 3: '🌻', 4: '🐓', 5: '⛰️' }, (it) => thing(it)),

  // The restaurant.
  'dishMemo.png': picture(240, 240, box(0, 0, 240, 240, 0, '#f3f5f7'), icon('bowl-food-fill', '#d5dade', 110, 65, 65)),
  'tableMemoImg.png': picture(
    480,
    360,
    box(0, 0, 480, 360, 0, '#f4e6d3'),
    ...[0, 60, 120, 180, 240, 300].map(
      (turn) =>
        `<rect x="206" y="34" width="68" height="52" rx="18" fill="#c98f5a" transform="rotate(${turn} 240 180)"/>`,
    ),
    disc(240, 180, 96, '#a8703f'),
    disc(240, 180, 84, '#bd8350'),
    emoji('🍲', 96, 192, 132),
  ),
  'bookingBox_noScan_bg.png': ground(750, 1334, '#ffc98a', '#fff3df'),
  'bookingBox_noScan.png': emptyScene('🍽️'),
  'cancelOrder.png': thing('🍲', 240),
  'bookingShare.png': thing('🎉', 240),
  'orderSharingCard.png': card(
    750,
    640,
    '#ffb64d',
    '#fd8f33',
    text('一起来点菜', 375, 130, 64, white, 'letter-spacing="6"'),
    text('扫码进入同一桌，想吃什么自己加', 375, 190, 28, white),
  ),
  ...series(
    'menuItemPictures#.png',
    { 1: '🍜', 2: '🍚', 3: '🥟', 4: '🍤', 5: '🍗', 6: '🥬', 7: '🐟', 8: '🍲', 9: '🍢' },
    (it) => picture(200, 200, disc(100, 100, 100, '#fff4e2'), emoji(it, 140, 30, 30)),
  ),
  ...series(
    'reservationDetail#.png',
    { 0: '⏳', 1: '✅', 2: '👨‍🍳', 3: '🥬', 4: '🍲', 5: '💰', 6: '🎉', 7: '📅' },
    (it) => thing(it),
  ),
  ...series('reservationDetail_#.png', { shop: 'storefront', canteen: 'fork-knife', activity: 'confetti' }, (name) =>
    onDisc(`${name}-fill`, '#eef0f2', pale),
  ),
  ...series(
    'reservationDetail_#_active.png',
    { shop: 'storefront', canteen: 'fork-knife', activity: 'confetti' },
    (name) => onDisc(`${name}-fill`, '#fff1dc', accent),
  ),

  // Orders and notices.
  ...series('oederstatus#.png', { 1: '👛', 2: '📦', 3: '🚚', 5: '🌟', 6: '🧾' }, (it) => thing(it)),
  'withdrawal_apply.png': thing('💰'),
  'getLocation.png': thing('📍', 240),
  'safe.png': thing('🔐', 240),

  // Farm members.
  ...ofLevels('badgeLv#.png', ({ from, to }, level) => levelBadge(from, to, level)),
  ...ofLevels('badgeNotLv#.png', (_, level) => levelBadge('#d2d6da', '#b3b9bf', level)),
  ...ofLevels('caroIconAct#.png', ({ from, to }, level) =>
    levelBadge(from, to, level, 'stroke="#fff" stroke-width="4"'),
  ),
  ...ofLevels('caroIcon#.png', (_, level) => levelBadge('rgba(255,255,255,.4)', 'rgba(255,255,255,.25)', level)),
  ...ofLevels('caroImg#.png', ({ grows }) => thing(grows, 256)),
  ...ofLevels('caroBg#.png', ({ from, to }) =>
    card(
      630,
      360,
      white,
      white,
      `<defs>${fade('level', from, to)}</defs>`,
      box(0, 0, 630, 360, 24, 'url(#level)', 'opacity=".3"'),
    ),
  ),
  'privilegeText.png': picture(200, 52, text('会员特权', 100, 40, 40, white)),
  ...series('farmTaskType#.png', { 3: 'coins', 4: 'heart', 5: 'shopping-bag', 6: 'fork-knife', 7: 'barn' }, (name) =>
    onDisc(`${name}-fill`, '#fff1dc', accent),
  ),
  ...series('enterFarmType#.png', { 1: '🛒', 2: '🍲', 3: '🎪', 4: '📰' }, (it) =>
    picture(200, 200, disc(100, 100, 98, '#fff4e2', `stroke="${accent}" stroke-width="4"`), emoji(it, 128, 36, 36)),
  ),
  'enterFarmImg.png': picture(
    640,
    300,
    `<ellipse cx="320" cy="262" rx="300" ry="34" fill="${green}"/>`,
    emoji('🏡', 220, 210, 36),
    emoji('🌳', 150, 70, 96),
    emoji('🚜', 150, 430, 120),
  ),
  ...series(
    'followGuide#.png',
    { 1: ['点这里关注农场', 0], 2: ['这是您的禾友徽章', 180], 3: ['会员有这些特权', 180], 4: ['点这里免费开通', 180] },
    guide as (look: (string | number)[]) => string,
  ),

  // Settling in and the farmer's tools.
  'settled_wyrz.png': thing('🛍️', 128),
  'settled_cwncz.png': thing('🌱', 128),
  ...series('plantPlan#.png', { 1: '🚜', 2: '🌱', 3: '💧', 4: '🌿', 5: '🌾', 6: '📦' }, (it) => thing(it, 96)),
  ...series(
    'tool#.png',
    {
      1: ['plant', green],
      2: ['confetti', '#f2776b'],
      3: ['storefront', accent],
      4: ['notebook', blue],
      5: ['cpu', '#5cc0a5'],
      6: ['pencil-ruler', '#a580d8'],
      7: ['ticket', '#f2776b'],
      8: ['squares-four', blue],
    },
    ([name, colour]) => icon(`${name}-duotone`, colour!),
  ),
}

/**
 * Mostly large grounds, made to lie behind a page or its head. The word given to drawScene is a
 * seed and nothing more: it decides which landscape comes out, and another word gives another
 * picture, whatever it means. In landCycle.png the four steps stand 170 apart; each word is
 * centred at 96 + i * 170, the middle of an emoji 96 wide that starts at 48 + i * 170, and the
 * arrow is left out after the last step.
 */
const imgFolder = {
  'beijing.png': ground(750, 1624, '#ffe9c8', '#f6f8fa'),
  'applyBg1.png': ground(750, 1624, '#d8f0cd', '#f6f8fa'),
  'homeBg.png': ground(750, 640, '#ffad42', '#f6f8fa'),
  'changebeij.png': ground(750, 520, '#ffb64d', '#fd9a33'),
  'cardBg.png': ground(750, 460, '#ffbe4a', '#fd9a33'),
  'detail.jpg': drawScene('dusk-3', 750, 1334),
  'resourceCenter.jpg': drawScene('resources', 750, 1334),
  'chartBg.png': ground(750, 524, '#5c9c4c', '#3c7d4a'),
  'landCycle.png': card(
    702,
    240,
    '#f3fbee',
    '#e3f4d9',
    ...['播种', '发芽', '成长', '收获'].map(
      (words, i) =>
        emoji(['🌰', '🌱', '🌿', '🌾'][i]!, 96, 48 + i * 170, 44) +
        text(words, 96 + i * 170, 190, 28, dark) +
        (i < 3 ? icon('caret-right-bold', '#9ad585', 36, 160 + i * 170, 76) : ''),
    ),
  ),
  'myFarm.png': label('我的农场', '#ffbe4a', '#fd9a33'),
  'shopLeft.png': picture(160, 100, shape('M0 0H136A24 24 0 0 1 160 24V76A24 24 0 0 1 136 100H0Z', white)),
  'farmCard.png': picture(
    702,
    120,
    `<g opacity=".55">${icon('windmill-fill', white, 92, 590, 14)}${icon('grains-fill', white, 64, 30, 40)}</g>`,
    text('欢迎光临', 351, 76, 40, white, 'letter-spacing="12"'),
  ),
  'farmCardTo.png': picture(
    702,
    120,
    `<g opacity=".35">${icon('windmill-fill', white, 92, 600, 14)}${icon('grains-fill', white, 64, 20, 40)}</g>`,
  ),
  'enterAdvantage.png': reasons('来禾川汇开农场', [
    ['🛒', '农场商店', '自家的好货，直接卖给城里人'],
    ['🍲', '餐厅预订', '客人先订桌点菜，再到店用餐'],
    ['🌱', '云上耕作', '地块先有人认购，种起来不发愁'],
    ['🏅', '会员经营', '老客人有徽章、积分和优惠券'],
  ]),
  'countryAdvantage.png': reasons('让更多人认识我们村', [
    ['🏡', '乡村专栏', '村里的风景和故事，都在一页里'],
    ['📷', '乡村相册', '照片和视频，随时翻看'],
    ['📢', '乡村公告', '村务消息，人人看得到'],
    ['💬', '乡村聊天室', '在外的乡亲，也能说说话'],
  ]),
  'auditFailure.png': emptyScene('😔'),
  'auditSuccessful.png': emptyScene('🎉'),
}

/**
 * Turns 'bean.png' into 'icon/bean.png', the form in which drawPicture cuts the name out of an
 * address. Its pattern knows icon/, img/ and tu.png, so pictures in a further folder would need a
 * change there as well. The folder in front also keeps equal file names in the two folders apart.
 */
const inFolder = (folder: string, pictures: Record<string, string>) =>
  Object.fromEntries(Object.entries(pictures).map(([name, drawing]) => [`${folder}/${name}`, drawing]))

/** The image host's pictures, by their path there. */
export const serverPictures: Record<string, string> = {
  'tu.png': drawScene('welcome', 750, 860),
  ...inFolder('icon', iconFolder),
  ...inFolder('img', imgFolder),
}
