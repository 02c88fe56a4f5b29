import Squire from 'squire-rte'
import { cleanHtml } from '@/utils/richText'

/** Markup as a part of the page, without pictures that lie in the text itself or on somebody's device. */
function toFragment(html: string) {
  const fragment = document.createRange().createContextualFragment(cleanHtml(html))
  fragment.querySelectorAll('img:not([src^="http"], [src^="/"])').forEach((picture) => picture.remove())
  return fragment
}

/** Makes an element a place to write, with the few tools that a description needs. */
export function createEditor(place: HTMLElement, html: string, onChange: () => void) {
  const squire = new Squire(place, { sanitizeToDOMFragment: toFragment })
  squire.setHTML(html)
  squire.addEventListener('input', onChange)

  /** Makes the lines that are marked, or hold the cursor, of another kind. */
  const changeLines = (from: 'DIV' | 'H3', to: 'div' | 'h3') =>
    squire.modifyBlocks((lines) => {
      for (const line of [...lines.children].filter(({ tagName }) => tagName === from)) {
        const changed = document.createElement(to)
        changed.append(...line.childNodes)
        line.replaceWith(changed)
      }
      return lines
    })

  return {
    squire,
    tools: {
      加粗: () => (squire.hasFormat('B') ? squire.removeBold() : squire.bold()),
      标题: () => (squire.hasFormat('H3') ? changeLines('H3', 'div') : changeLines('DIV', 'h3')),
      列表: () => (squire.hasFormat('UL') ? squire.removeList() : squire.makeUnorderedList()),
      撤销: () => squire.undo(),
      重做: () => squire.redo(),
    },
    /** A picture takes a line of its own; the text goes on below it. */
    addPicture(src: string) {
      const { outerHTML } = Object.assign(new Image(), { src })
      squire.insertHTML(`<div>${outerHTML}</div><div><br></div>`)
      squire.saveUndoState() // taking back what is written next leaves the picture
    },
  }
}

const isEmpty = (part: Element) => !part.textContent && !part.matches('img') && !part.querySelector('img')

/** The width and height of pictures, by their address. */
export type PictureSizes = Map<string | null, [number, number]>

/**
 * The text as forms keep it: without empty lines at its end, and with pictures that fit every screen. Their size keeps
 * their place free until they have come, so that no reader loses the line.
 */
export function finished(html: string, sizes: PictureSizes = new Map()) {
  const text = Object.assign(document.createElement('template'), { innerHTML: html })
  for (const part of [...text.content.children].reverse()) {
    if (!isEmpty(part)) break
    part.remove()
  }
  for (const picture of text.content.querySelectorAll('img')) {
    picture.setAttribute('style', 'max-width:100%;height:auto;')
    const size = sizes.get(picture.getAttribute('src'))
    if (size && !picture.hasAttribute('width')) [picture.width, picture.height] = size
  }
  return text.innerHTML
}
