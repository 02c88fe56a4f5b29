import type { PageRequest } from '@/utils/pager'

/** One page of a feed that has no end: whoever reaches the last row asks again. */
export const endless = <Row>(rows: Row[] | undefined, { current_page }: PageRequest) =>
  rows && { rows, more: rows.length > 0 || current_page > 0 }
