// What pages of several features tell each other. An event that only one feature knows is declared there.

declare module '@/host/events' {
  interface Events {
    /**
     * A like, a collection, a follow or the number of comments has changed, an item is gone ("remEssayItem"), or there is a new or changed one
     * ("updataNewList"); lists that show the item take it over.
     */
    essayUpdataItem: {
      name: string
      value?: number
      id?: number
      user_id?: number
      farm_id?: number | ''
      index?: number | string
    }
    /** A farm is followed now, or no longer. */
    upFarmFollow: { id: number; isBo: 0 | 1 }
    /** A farm's follow was asked for: lists of followed farms load again. */
    uploadFollow: 1
    /** A farmer's page has closed: whether the viewer now follows the farm. */
    change: { fan: boolean; farm_id: number }
    /** A page has closed whose item is not in the viewer's collection. */
    delete_id: number | string
    /** The cart has changed on the server. */
    updataCar: undefined
    /** An order has been made. */
    pay: { a: 1 }
    /** The wallet has changed. */
    updateBalance: undefined
  }
}
export {}
