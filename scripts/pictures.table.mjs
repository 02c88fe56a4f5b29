/*
 * Builds one table from file name to drawing, where each drawing is SVG text put together by the
 * helpers of draw.mjs. It is filled once, as the module loads: small makers such as `icons` and
 * `series` turn lists of names or colours into entries, which are spread into `pictures` beside
 * drawings made on the spot. In `picture` the parts follow the width and height, and SVG paints
 * them in that order, later over earlier. A key's ending decides whether pictures.mjs renders it
 * to pixels or writes the text as it is. If two entries share a name, the later drawing wins.
 */
import {
  accent,
  blue,
  box,
  dark,
  disc,
  emblem,
  emptyScene,
  fade,
  green,
  icon,
  middle,
  onDisc,
  pale,
  picture,
  red,
  shape,
  text,
  weak,
  white,
  wordmark,
} from './draw.mjs'

/** Files that show one icon each, all in one colour. */
const icons = (colour, names) =>
  Object.fromEntries(Object.entries(names).map(([file, name]) => [file, icon(name, colour)]))

/** The same drawing in several colours or with several things: "#" in the file's name stands for the key. */
const series = (file, variants, draw) =>
  Object.fromEntries(Object.entries(variants).map(([key, variant]) => [file.replace('#', key), draw(variant, key)]))

/** One thing on a soft ground, for a message in the middle of the page. */
const scene = (name, colour, ground) =>
  picture(
    320,
    320,
    disc(160, 150, 118, ground),
    disc(46, 96, 9, colour, 'opacity=".45"'),
    disc(276, 210, 7, colour, 'opacity=".45"'),
    disc(262, 62, 13, colour, 'opacity=".25"'),
    icon(name, colour, 150, 85, 75),
  )

/** The back arrow is as slim as its place in the bar. */
const backArrow = (colour) =>
  picture(
    34,
    64,
    shape(
      'M29 5 5 32l24 27',
      'none',
      `stroke="${colour}" stroke-width="6" stroke-linecap="round" stroke-linejoin="round"`,
    ),
  )

/**
 * A closed book, painted from the back: a beige sheet, a white sheet, then the cover, whose right
 * edge is at 6 + 320 = 326. The white one ends at 332 and the beige one at 338, so 6px of each
 * shows beside the cover as the pages. The dark strip is the spine: its path repeats the cover's
 * left edge, top, bottom and corner radius (32 = 6 + 26, 368 = 394 - 26), so a cover of another
 * size needs another path. The plant takes its opacity from a group around it and ends 20px before
 * the cover's right edge.
 */
const book = ([from, to]) =>
  picture(
    344,
    414,
    `<defs>${fade('cover', from, to)}</defs>`,
    box(26, 14, 312, 394, 26, '#e9e4da'),
    box(26, 14, 306, 388, 26, white),
    box(6, 4, 320, 390, 26, 'url(#cover)'),
    shape('M32 4H58V394H32A26 26 0 0 1 6 368V30A26 26 0 0 1 32 4Z', '#000', 'opacity=".12"'),
    `<g opacity=".35">${icon('plant-fill', white, 110, 196, 262)}</g>`,
  )

/**
 * A tilted stamp, two rings with a plate of words across them, turned 18 degrees anticlockwise
 * about the middle. The first group hands its stroke colour down to the rings. It closes before
 * the second opens, or the white plate and the letters would get an outline too. The plate hides
 * the rings behind the words, and the frame's 4px line, half of it outside its box, ends just at
 * the plate's edge (6 - 2 = 4). The plate's corners lie within 90 of the middle, so no angle cuts
 * them off. Three Chinese characters at size 34 take about 102 of the frame's 168.
 */
const stamp = ([words, colour]) =>
  picture(
    180,
    180,
    `<g transform="rotate(-18 90 90)" stroke="${colour}" fill="none">`,
    disc(90, 90, 80, 'none', 'stroke-width="5"'),
    disc(90, 90, 69, 'none', 'stroke-width="2" stroke-dasharray="3 6"'),
    `</g><g transform="rotate(-18 90 90)">`,
    box(4, 66, 172, 48, 8, white),
    box(6, 68, 168, 44, 6, 'none', `stroke="${colour}" stroke-width="4"`),
    text(words, 90, 102, 34, colour),
    '</g>',
  )

/** A field seen from above its near edge. */
const field = ([ground, furrow]) =>
  picture(
    200,
    140,
    shape('M38 10H162L192 130H8Z', ground, `stroke="${ground}" stroke-width="14" stroke-linejoin="round"`),
    shape(
      'M68 14 54 126M100 14V126M132 14 146 126',
      'none',
      `stroke="${furrow}" stroke-width="5" stroke-linecap="round"`,
    ),
  )

/**
 * The ground of a menu entry: a gradient from the first colour to the second, with two faint white
 * discs over it. The discs run over the edge on purpose of their numbers, 300 + 74 = 374 on a
 * width of 340 and 176 + 52 = 228 on a height of 180, and the picture's edge cuts them. Being
 * white with little opacity they lighten whatever lies below, so a new pair of colours needs
 * nothing else. The gradient's id, "card", serves another picture too, which works because each
 * drawing becomes a file of its own.
 */
const menuCard = ([from, to]) =>
  picture(
    340,
    180,
    `<defs>${fade('card', from, to)}</defs>`,
    box(0, 0, 340, 180, 20, 'url(#card)'),
    disc(300, 26, 74, white, 'opacity=".14"'),
    disc(252, 176, 52, white, 'opacity=".12"'),
  )

/** A quarter of the camera's direction pad. */
const padArrow = (name, colour) => icon(`caret-${name}-fill`, colour)

/**
 * A wide card with a low hill along its foot and a pale plant at the top right. The hill's path
 * ends in the same 20px corners as the card (682 = 702 - 20, 260 = 280 - 20); a change of the
 * card's size or radius has to reach both, or the hill sticks out at the corners. The plant covers
 * 540 to 690 across and 16 to 166 down, so it stays above the hill, which is lower than 200 there.
 * It takes two plain arguments, unlike the makers that get a pair: `series` would pass the pair as
 * the ground and the key as the leaf.
 */
const cycle = (ground, leaf) =>
  picture(
    702,
    280,
    box(0, 0, 702, 280, 20, ground),
    shape('M0 236C170 190 420 262 702 206V260A20 20 0 0 1 682 280H20A20 20 0 0 1 0 260Z', leaf, 'opacity=".25"'),
    `<g opacity=".4">${icon('plant-fill', leaf, 150, 540, 16)}</g>`,
  )

/**
 * The book colours by number, each the start and end of a cover's gradient. Two series read them,
 * so a key here always makes two files: 2 gives book_act2.png, a cover from #38E3FE to #38B4FE,
 * and bookRem2.png, a round minus button in the second colour alone, #38B4FE. Whoever adds or
 * removes a number changes both sets together, and the second colour has to be strong enough for
 * the white minus sign to show on it. The grey book.png stands outside this table with a pair of
 * its own.
 */
const books = {
  0: ['#FFC53E', '#FEA738'],
  1: ['#58C63D', '#43A140'],
  2: ['#38E3FE', '#38B4FE'],
  3: ['#ffc093', '#fd8869'],
  4: ['#7CEFA6', '#5EE38F'],
  5: ['#fdcad0', '#f8919f'],
}

/** The pictures under /static/, by file name. */
export const pictures = {
  'logo.png': picture(256, 256, box(0, 0, 256, 256, 0, '#fff4e0'), emblem()),
  'icon/logo.svg': picture(256, 256, emblem(accent, ['#fff8ec', '#ffe9c8'])),
  'icon/logo.png': wordmark('#4a3a22'),
  'icon/logo-white.png': wordmark(white, accent, [white, white]),
  'icon/tabbarBg.svg': picture(
    632,
    98,
    `<clipPath id="bar"><rect width="632" height="98" rx="49"/></clipPath><g clip-path="url(#bar)">`,
    box(0, 0, 632, 98, 0, white),
    disc(316, 40, 60, '#fff4e2'),
    '</g>',
  ),

  ...icons(pale, {
    'icon/market.svg': 'storefront',
    'icon/community.svg': 'compass',
    'icon/msg.svg': 'chat-circle-dots',
    'icon/mine.svg': 'user',
  }),
  ...icons(accent, {
    'icon/market-active.svg': 'storefront-fill',
    'icon/community-active.svg': 'compass-fill',
    'icon/msg-active.svg': 'chat-circle-dots-fill',
    'icon/mine-active.svg': 'user-fill',
  }),

  'icon/back.svg': backArrow(dark),
  'icon/back.png': backArrow(white),
  'icon/exchange4.png': backArrow(white),
  'icon/shop.svg': onDisc('shopping-cart-simple-fill', accent, white, 64),
  'icon/loading.svg': picture(
    64,
    64,
    disc(32, 32, 26, 'none', 'stroke="#fff" stroke-opacity=".35" stroke-width="6"'),
    `<path d="M32 6A26 26 0 0 1 58 32" fill="none" stroke="#fff" stroke-width="6" stroke-linecap="round">`,
    `<animateTransform attributeName="transform" type="rotate" to="360 32 32" from="0 32 32" dur=".9s" repeatCount="indefinite"/></path>`,
  ),
  'icon/empty-msg2.svg': emptyScene('💬'),
  'icon/empty-comment.svg': emptyScene('📝'),

  ...icons(dark, {
    'icon/shop_empty.svg': 'shopping-cart-simple',
    'icon/home.png': 'house',
    'icon/gengduo.png': 'list',
    'img/ewm.png': 'qr-code',
    'icon/add.png': 'plus-bold',
    'icon/sub.png': 'minus-bold',
    'icon/guanbi.png': 'x',
    'icon/selectModelTo.png': 'squares-four',
    'icon/option.png': 'dots-three-circle',
    'icon/change.png': 'caret-down-fill',
    'icon/switch.png': 'arrows-left-right',
    'icon/member.png': 'users-fill',
    'shao.png': 'scan',
  }),
  ...icons(middle, {
    'icon/warning.png': 'info',
    'icon/clear_tz.png': 'broom',
    'icon/cun.png': 'floppy-disk',
    'icon/fexiang.png': 'share-fat',
    'icon/comment.png': 'chat-circle-dots',
    'icon/collect-line.png': 'star',
    'icon/like.png': 'heart',
    'icon/lt_zhaopian.png': 'image-fill',
    'icon/lt_paizhao.png': 'camera-fill',
    'icon/order.png': 'receipt-fill',
    'icon/reserve.png': 'fork-knife-fill',
    'icon/down.png': 'caret-down-bold',
    'icon/up.png': 'caret-up-bold',
  }),
  ...icons(weak, {
    'sub.png': 'minus-circle',
    'icon/delTo.png': 'trash',
    'icon/closeBtn.png': 'x',
    'icon/copy.png': 'copy',
    'icon/dingweihui.png': 'map-pin',
    'icon/location.png': 'map-pin',
    'icon/hint.png': 'question',
    'icon/levelTips.png': 'question',
    'icon/enter.png': 'caret-right-bold',
    'icon/right.png': 'caret-right-bold',
    'icon/xiala.png': 'caret-down-bold',
    'icon/down-gray.png': 'caret-down-bold',
    'icon/up-gray.png': 'caret-up-bold',
    'icon/sanjiao.png': 'caret-up-fill',
    'icon/tv_act.png': 'eye',
    'img/gengduo.png': 'caret-right-bold',
    'image_icon.png': 'images',
    'icon/zhang.png': 'notebook',
    'icon/bao.png': 'chart-pie-slice',
    'icon/cheng.png': 'users',
    'icon/she.png': 'gear-six',
  }),
  ...icons(pale, {
    'icon/uncheked.png': 'circle',
    'icon/unSub.png': 'minus-bold',
    'icon/sizer.png': 'funnel',
    'icon/afterSale-begin.png': 'circle',
    'icon/deliveryStatus3.png': 'circle',
    'icon/backlog.png': 'circle-dashed',
  }),
  ...icons(accent, {
    'add.png': 'plus-circle-fill',
    'icon/add-circle.png': 'plus-circle-fill',
    'icon/checked.svg': 'check-circle-fill',
    'icon/checked.png': 'check-circle-fill',
    'icon/checked1.png': 'check-circle-fill',
    'icon/checkedRem.png': 'check-circle-fill',
    'icon/success-yellow.png': 'check-circle-fill',
    'icon/collect-yellow.png': 'star-fill',
    'icon/labelYellow.png': 'seal-check-fill',
    'icon/address.png': 'map-pin-fill',
    'icon/dingwei.png': 'map-pin-fill',
    'icon/weizhi.png': 'gps-fix',
    'icon/bi.png': 'pencil-simple-line',
    'icon/biimg.png': 'megaphone-simple-fill',
    'img/laba.png': 'megaphone-simple-fill',
    'icon/bind.png': 'link',
    'icon/camera.png': 'security-camera-fill',
    'icon/facility.png': 'gear-six-fill',
    'icon/cantingC.png': 'cooking-pot-fill',
    'icon/date.png': 'calendar-dots-fill',
    'icon/farmNumber.png': 'identification-card-fill',
    'icon/propertydikuai.png': 'farm-fill',
    'icon/cost.png': 'wallet-fill',
    'icon/sandClock.png': 'hourglass-medium-fill',
    'icon/underway.png': 'dots-three-circle-fill',
    'icon/afterSale-underway.png': 'dots-three-circle-fill',
    'icon/deliveryStatus2.png': 'radio-button-fill',
    'icon/double.png': 'caret-double-right-bold',
    'icon/orGo.png': 'caret-right-bold',
    'icon/orgGo.png': 'caret-right-bold',
    'icon/right-orange.png': 'caret-right-bold',
    'icon/change-active.png': 'caret-up-fill',
    'icon/sizer-active.png': 'funnel-fill',
    'icon/zhang_act.png': 'notebook-fill',
    'icon/bao_act.png': 'chart-pie-slice-fill',
    'icon/cheng_act.png': 'users-fill',
    'icon/she_act.png': 'gear-six-fill',
    'recordlist1.png': 'package-fill',
  }),
  ...icons(green, {
    'icon/success.png': 'check-circle-fill',
    'icon/finish-green.png': 'check-circle-fill',
    'icon/afterSale-over.png': 'check-circle-fill',
    'icon/deliveryStatus1.png': 'check-circle-fill',
    'icon/lablelGreen.png': 'star-fill',
    'icon/income.png': 'coins-fill',
    'recordlist2.png': 'plant-fill',
  }),
  ...icons(red, {
    'icon/fail.png': 'x-circle-fill',
    'icon/cuo.png': 'x-circle-fill',
    'icon/afterSale-error.png': 'x-circle-fill',
    'icon/del.png': 'minus-circle-fill',
    'icon/like-filled.png': 'heart-fill',
    'icon/like_act.png': 'heart-fill',
    'icon/profit.png': 'trend-up-bold',
  }),
  ...icons(blue, {
    'icon/man.png': 'gender-male-bold',
    'icon/humidness.png': 'drop-half-bottom-fill',
    'icon/rainfall.png': 'cloud-rain-fill',
    'icon/windDir.png': 'wind-bold',
    'icon/hpa.png': 'gauge-fill',
  }),
  ...icons('#ff6b9a', { 'icon/woman.png': 'gender-female-bold', 'icon/girl.png': 'gender-female-bold' }),
  ...icons(white, {
    'icon/baiSearch.png': 'magnifying-glass-bold',
    'icon/baijia.png': 'plus-bold',
    'icon/baisanjiao.png': 'triangle-fill',
    'icon/heat.png': 'fire-fill',
    'icon/heat_bai.png': 'fire-fill',
    'icon/tv.png': 'television-simple-fill',
    'icon/look.png': 'eye-fill',
  }),

  'icon/close.png': onDisc('x-bold', '#5a5f66', white, 64),
  'icon/bank.png': onDisc('bank-fill', accent),
  'icon/dianzan.png': onDisc('heart-fill', '#ff7d7d'),
  'icon/pinglun.png': onDisc('chat-circle-dots-fill', '#5cc0a5'),
  'icon/teamwork.png': onDisc('users-fill', white, pale),
  'icon/teamwork-yellow.png': onDisc('users-fill', white, accent),
  'play.png': onDisc('play-fill', 'rgba(0,0,0,.45)'),
  'icon/Rectangle.png': picture(72, 44, shape('M18 2H54A18 18 0 0 1 54 38H26L10 43 13 37A18 18 0 0 1 18 2Z', red)),
  'icon/cover.png': picture(
    40,
    160,
    `<defs>${fade('shade', 'rgba(0,0,0,0)', 'rgba(0,0,0,.6)')}</defs>`,
    box(0, 0, 40, 160, 0, 'url(#shade)'),
  ),
  'icon/lv5.png': picture(
    108,
    48,
    `<defs>${fade('tag', '#feb900', '#ff8b00')}</defs>`,
    shape('M0 12A12 12 0 0 1 12 0H108V24A24 24 0 0 1 84 48H0Z', 'url(#tag)'),
    text('5级', 52, 35, 30, white),
  ),
  'icon/hexagon.png': picture(
    240,
    240,
    `<defs>${fade('frame', '#ffd583', accent)}</defs>`,
    shape(
      'M120 14 212 67V173L120 226 28 173V67Z',
      'none',
      'stroke="url(#frame)" stroke-width="16" stroke-linejoin="round"',
    ),
  ),
  'icon/noFood.png': picture(
    160,
    160,
    box(0, 0, 160, 160, 16, '#fff4e2'),
    icon('fork-knife-fill', '#f3b968', 80, 40, 40),
  ),
  'icon/faucet.png': onDisc('drop-fill', '#e1f1fd', blue),
  'icon/auditing.png': scene('hourglass-medium-fill', accent, '#fff1dc'),
  'icon/auditSuccess.png': scene('seal-check-fill', green, '#e6f6e0'),
  'icon/auditFail.png': scene('smiley-sad-fill', '#f58a80', '#fdebe9'),
  'gonggao-empty.png': scene('megaphone-simple-fill', accent, '#fff1dc'),
  ...series(
    'icon/landFlow#.png',
    { 1: 'map-trifold-fill', 2: 'plant-fill', 3: 'factory-fill', 4: 'package-fill', 5: 'truck-fill' },
    (name) => onDisc(name, '#e6f6e0', green, 128),
  ),
  ...series(
    'icon/plantPlan#.png',
    { 1: 'tractor-fill', 2: 'plant-fill', 3: 'drop-fill', 4: 'leaf-fill', 5: 'grains-fill', 6: 'package-fill' },
    (name) => icon(name, '#4c6b1f', 64),
  ),
  // By the weather service's codes.
  ...series('icon/#.png', { 100: 'sun-fill', 101: 'cloud-sun-fill' }, (name) => icon(name, '#ffb020', 128)),
  ...series('icon/#.png', { 150: 'moon-fill', 151: 'cloud-moon-fill' }, (name) => icon(name, '#8c9ad8', 128)),
  ...series(
    'icon/#.png',
    {
      300: 'cloud-rain-fill',
      302: 'cloud-lightning-fill',
      306: 'cloud-rain-fill',
      307: 'cloud-rain-fill',
      311: 'cloud-rain-fill',
      313: 'cloud-rain-fill',
      399: 'cloud-rain-fill',
      400: 'cloud-snow-fill',
      401: 'cloud-snow-fill',
      402: 'snowflake-bold',
      403: 'snowflake-bold',
      404: 'cloud-snow-fill',
      406: 'cloud-snow-fill',
      500: 'cloud-fog-fill',
      502: 'cloud-fog-fill',
    },
    (name) => icon(name, '#6fb4ea', 128),
  ),

  ...series(
    'icon/trapezoid-#.png',
    {
      green: ['#7cc95f', '#5fae45'],
      blue: ['#69b7ea', '#4696cc'],
      gray: ['#cfd4d8', '#b4babf'],
      checking: ['#ffb751', '#ee8e1b'],
    },
    field,
  ),
  ...series('icon/plot-#.png', { green: '#66bd4c', orange: accent, gray: '#cfd4d8' }, (colour) =>
    picture(
      72,
      72,
      shape('M14 2H50A20 20 0 0 1 70 22V58A12 12 0 0 1 58 70H22A20 20 0 0 1 2 50V14A12 12 0 0 1 14 2Z', colour),
    ),
  ),
  ...series('icon/e-#.png', { blue: '#4db6ff', red: '#ff7a70' }, (colour) =>
    picture(72, 12, box(0, 0, 72, 12, 6, colour)),
  ),

  ...series('image/#.png', { left: 'left', top: 'up', right: 'right', bottom: 'down' }, (to) =>
    padArrow(to, '#aab1b8'),
  ),
  ...series('image/#_act.png', { left: 'left', top: 'up', right: 'right', bottom: 'down' }, (to) =>
    padArrow(to, accent),
  ),
  'image/circle.png': picture(
    200,
    200,
    `<defs>${fade('knob', white, '#eef1f4')}</defs>`,
    disc(100, 100, 96, 'url(#knob)', 'stroke="#dde2e6" stroke-width="4"'),
    disc(100, 100, 22, accent),
  ),
  'image/bgc_yuan.png': picture(
    520,
    520,
    disc(260, 260, 256, '#e3e8ec'),
    disc(260, 260, 246, '#f6f8fa'),
    shape('M90 90 430 430M430 90 90 430', 'none', 'stroke="#e3e8ec" stroke-width="5"'),
  ),
  'image/shexiangtou.png': picture(
    160,
    160,
    box(0, 0, 160, 160, 20, '#e6f1fb'),
    icon('security-camera-fill', blue, 92, 34, 34),
  ),
  'image/qrCode.png': icon('qr-code', dark, 320),
  'image/ripple.png': picture(
    750,
    480,
    `<defs>${fade('water', 'rgba(77,166,230,.75)', 'rgba(40,120,190,.55)')}</defs>`,
    shape('M0 34C120 0 250 0 375 28S640 60 750 24V480H0Z', 'rgba(160,214,250,.5)'),
    shape('M0 44C130 74 250 66 375 44S620 16 750 44V480H0Z', 'url(#water)'),
  ),
  'image/accBgc.png': picture(
    702,
    300,
    `<defs>${fade('card', '#ffbe4a', '#fd9a33')}</defs>`,
    box(0, 0, 702, 300, 24, 'url(#card)'),
    disc(620, 40, 130, white, 'opacity=".12"'),
    disc(520, 300, 90, white, 'opacity=".1"'),
  ),
  'img/payBg.png': picture(
    750,
    420,
    `<defs>${fade('header', '#ffb64d', '#fd9a33')}</defs>`,
    shape('M0 0H750V372C560 432 190 432 0 372Z', 'url(#header)'),
    disc(660, 70, 150, white, 'opacity=".1"'),
    disc(90, 330, 90, white, 'opacity=".1"'),
  ),
  'img/cycleBg.png': cycle('#eef8e8', green),
  'img/cycleBg-white.png': cycle(white, '#9ad585'),
  'img/arrow.png': picture(102, 240, shape('M51 4 86 120A35 35 0 1 1 16 120Z', accent), disc(51, 132, 14, white)),
  'img/chartBorder.png': picture(
    480,
    480,
    disc(240, 240, 222, 'none', 'stroke="#fff" stroke-opacity=".35" stroke-width="28"'),
    disc(240, 240, 204, 'none', 'stroke="#fff" stroke-width="4"'),
    disc(240, 240, 222, 'none', 'stroke="#fff" stroke-width="12" stroke-dasharray="2 21.25"'),
  ),
  'img/tabTitle.png': picture(
    280,
    64,
    box(20, 42, 170, 14, 7, '#ffdca8'),
    text('热门乡村', 106, 50, 44, dark),
    icon('fire-fill', '#ff7a45', 48, 206, 8),
  ),
  ...series(
    'img/project_bg#.png',
    { 1: ['#ffc35a', '#fd9a33'], 2: ['#8fd774', '#52b44f'], 3: ['#7cc6f3', '#4d97d5'], 4: ['#f9a79b', '#ee7a6a'] },
    menuCard,
  ),
  ...series(
    'icon/project_logo#.png',
    { 1: 'plus-circle-fill', 2: 'cards-three-fill', 3: 'farm-fill', 4: 'clipboard-text-fill' },
    (name) => icon(name, white, 128),
  ),

  'icon/tabberBg.png': picture(
    750,
    160,
    shape('M0 40H290C322 40 320 4 375 4S428 40 460 40H750V160H0Z', white, 'stroke="#eceff2" stroke-width="2"'),
  ),
  'book.png': book(['#e6e6e6', '#cecece']),
  ...series('book_act#.png', books, book),
  ...series('bookRem#.png', books, ([, colour]) =>
    picture(72, 72, disc(36, 36, 36, white), disc(36, 36, 31, colour), icon('minus-bold', white, 40, 16, 16)),
  ),

  'addcommodity.png': picture(
    240,
    240,
    box(0, 0, 240, 240, 20, '#f1f4f6'),
    icon('camera-plus', '#a9b0b7', 100, 70, 54),
  ),
  'uploadHeader.png': picture(200, 200, disc(100, 100, 100, '#f1f4f6'), icon('camera', '#a9b0b7', 92, 54, 54)),
  'page2zifb.png': onDisc('clipboard-text-fill', '#fff1dc', accent, 160),
  ...series(
    'record#.png',
    { 1: ['审核中', accent], 2: ['已通过', green], 3: ['已拒绝', red], 4: ['已撤销', weak] },
    stamp,
  ),
  ...series(
    'album#.png',
    {
      1: ['#ffe3b3', '#ffc46b'],
      2: ['#d6f0c9', '#9ad585'],
      3: ['#d3eafb', '#94c9f0'],
      4: ['#ffdcd6', '#f7aa9d'],
      5: ['#e8e0fa', '#bfabed'],
    },
    ([light, strong]) =>
      picture(
        320,
        320,
        box(0, 0, 320, 320, 0, light),
        disc(236, 84, 32, white),
        shape('M0 214C70 150 140 160 210 210S300 236 320 222V320H0Z', strong, 'opacity=".6"'),
        shape('M0 262C100 222 200 232 320 276V320H0Z', strong),
      ),
  ),
  'bg1.png': picture(240, 200, `<g opacity=".3">${icon('plant-fill', accent, 190, 44, 4)}</g>`),
  'bg2.png': picture(
    360,
    72,
    `<defs>${fade('board', '#ffbe4a', '#fd9a33')}</defs>`,
    shape('M0 0H360L326 52A34 34 0 0 1 298 72H62A34 34 0 0 1 34 52Z', 'url(#board)'),
    text('乡村资讯', 180, 51, 40, white, 'letter-spacing="4"'),
  ),
}
