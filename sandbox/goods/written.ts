/*
 * Turns a farm's application into the details that buyers read, with lists of pictures, paragraphs
 * and texts for sums and places.
 */
import type { GoodsApplication } from '../../src/features/farmGoods/application.ts'

/**
 * Makes '<' into '&#60;' in a single pass, so the ampersands it adds are not escaped again. Quotes
 * stay, so the result belongs between tags.
 */
const escape = (text: string) => text.replace(/[&<>]/g, (sign) => `&#${sign.charCodeAt(0)};`)
/**
 * Drops empty parts, so no pictures give an empty list.
 */
const list = (text: string) => text.split(',').filter(Boolean)

/** What buyers read of a farm's own words. */
export function writtenDetails(application: GoodsApplication) {
  const { images, info_images, info_string, contrast, freight, delivery, producer, producer_detail } = application
  const { cycle_start, cycle_end, dfm, qgp } = application
  // Each line of the farm's text becomes a paragraph of its own. Freight of 800 fen reads 8元, and
  // the hyphens between the parts of the delivery address are dropped.
  return {
    goods_detail: {
      images: list(images),
      info_images: list(info_images),
      info_string: info_string
        .split('\n')
        .map((line) => `<p>${escape(line)}</p>`)
        .join(''),
      info_data: [
        { title: '生长时间', value: cycle_start ? `${cycle_start},${cycle_end}` : '', form_type: 'between' },
        { title: '生产日期', value: String(dfm ?? ''), form_type: 'date_time' },
        { title: '保质期', value: String(qgp), form_type: 'input' },
      ],
      contrast,
    },
    shipping_desc: freight ? `${freight / 100}元` : '包邮',
    repository_type: 1,
    goods_repository: [{ address_text: delivery.replaceAll('-', '') }],
    production_region: 1,
    production_address_text: producer,
    production_address_detail: producer_detail,
  }
}
