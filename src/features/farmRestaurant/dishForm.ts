import { reactive } from 'vue'
import { handed, refill, setStore } from '@/host'
import { picturesOf } from '@/records/posts'
import { submit } from '@/utils/api'
import { useDraft, whenChanged, type Draft } from '@/utils/drafts'
import { toFen, yuan } from '@/utils/money'
import { sendOnce } from '@/utils/sendOnce'
import { storedImage, type MediaResource } from '@/utils/upload'
import type { NewDish } from './canteen'

declare module '@/host/storage' {
  interface Stored {
    /** A dish that is not on the menu yet. */
    menuDraft: Draft<DishFields>
  }
}

/** A dish while somebody fills it in; numbers are as they were typed. */
interface DishFields {
  coverList: MediaResource[]
  /** 1 a single dish, 2 a set meal. */
  cate_id: 1 | 2
  name: string
  material: string
  /** 0 while no group is chosen. */
  type_id: number
  price: string
  number: string
  reserve: 0 | 1
  /** Hours. */
  reserve_time: string
}

const places = 5

export function useDishForm(isEdit: boolean) {
  const dish = reactive<DishFields>({
    coverList: [],
    cate_id: 1,
    name: '',
    material: '',
    type_id: 0,
    price: '',
    number: '',
    reserve: 0,
    reserve_time: '1',
  })

  const edited = isEdit ? handed('menuEdit') : undefined
  if (edited) {
    const { images, cate_id, name, material, type_id, price, number, reserve, reserve_time } = edited
    Object.assign(dish, {
      coverList: picturesOf(images).map(storedImage),
      cate_id: cate_id + 1,
      name,
      material,
      type_id,
      price: yuan(price),
      number: String(number),
      reserve,
      ...(reserve && { reserve_time: String(reserve_time) }),
    })
  }
  const id = edited?.catering_id
  const draft = useDraft(
    'menuDraft',
    whenChanged(() => dish),
    { isEdit, id, onlyWhenAsked: isEdit },
  )

  /** Goes on with the draft; false when the dish that was to be changed is not known any more. */
  async function begin() {
    refill(dish, await draft.offer())
    return !isEdit || Boolean(edited)
  }

  /** True once the server has it. */
  async function send() {
    const { coverList, cate_id, name, material, type_id, price, number, reserve, reserve_time } = dish
    const record: NewDish = {
      images: Array.from({ length: places }, (_, place) => coverList[place]?.onlinePath ?? '').join(),
      cate_id: cate_id === 2 ? 1 : 0,
      name,
      material,
      price: toFen(price)!,
      number,
      reserve,
      reserve_time: reserve ? reserve_time : 0,
      type_id,
      sort: 1,
    }
    setStore('menuUpdate', type_id) // without an answer it may have been done, too
    const isDone = edited
      ? await submit('/api/cateringEdit', { ...record, catering_id: edited.catering_id })
      : await sendOnce({ name: '菜品', records: '餐厅管理', address: '/manager/pages/canteen/canteen' }, () =>
          submit('/api/cateringAdd', record),
        )
    if (isDone) draft.discard()
    return isDone
  }

  return { dish, begin, draft, send }
}
