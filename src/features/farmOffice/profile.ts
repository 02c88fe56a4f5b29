/*
 * Loads what a farm shows publicly and tells whether it is filled in. `loadFarmProfile` takes the
 * farm out of a paged list service and cuts the record down to the form's fields, so nothing else
 * of it gets into the form that `/api/farmUpdate` takes.
 */
import type { FarmOpening } from '@/records/farms'
import { ask } from '@/utils/api'
import { HandledError } from '@/utils/failures'
import { isSameId } from '@/utils/ids'

declare module '@/utils/api' {
  interface Services {
    '/api/farmUpdate': (sent: FarmProfileForm) => void
  }
}
declare module '@/host/events' {
  interface Events {
    /** The farm that the user manages shows something else now. */
    farmerUpdate: { msg: 1 }
  }
}

/** What the farm tells everybody. */
export interface FarmProfileForm extends FarmOpening {
  name: string
  header: string
  tips: string
  image: string
}

export async function loadFarmProfile(farm_id: number): Promise<FarmProfileForm> {
  const found = await ask('/api/bodyContent cate_id=4', { page_size: 10, current_page: 0, farm_id }, { tell: 'always' })
  const farm = found?.list?.[0]
  // The list's first entry counts only if it is the farm asked for; an empty answer fails the same
  // way.
  if (!farm || !isSameId(farm.farm_id, farm_id)) throw new HandledError(`no profile of ${farm_id}`)
  const { name = '', header = '', tips = '', image = '', longitude = '', latitude = '' } = farm
  const { open_start = '', open_end = '', catering = 0, is_open = 0 } = farm
  return { name, header, tips, image, longitude, latitude, open_start, open_end, catering, is_open }
}

/**
 * Text of blanks alone counts as missing.
 */
export const isWhole = ({ catering: _, is_open: __, ...required }: FarmProfileForm) =>
  Object.values(required).every((value) => String(value).trim())
