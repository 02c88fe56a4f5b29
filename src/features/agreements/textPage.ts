import { h, type FunctionalComponent } from 'vue'
import TextPage from './TextPage.vue'

/** A text is a paragraph. In every text `==…==` is highlighted, and a web address becomes a link. */
export type Block =
  | string
  | { heading: string }
  /** Lines that stand closer together than paragraphs, set in from the side. */
  | { list: string[] }
  | { right: string[] }
  /** The first row is the header. */
  | { table: string[][] }
  | { question: string; answer: string[]; strong?: true }

export interface Look {
  /** Half a line between the blocks instead of an empty one. */
  dense?: true
  /** Paragraphs begin a little further in. */
  indented?: true
}

/** A page that shows a fixed text. */
export const textPage =
  (blocks: Block[], look: Look = {}): FunctionalComponent =>
  () =>
    h(TextPage, { blocks, ...look })
