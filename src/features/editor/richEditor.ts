import Squire from 'squire-rte'
import { cleanHtml } from '@/utils/richText'

/** Markup as a part of the page, without pictures that lie in the text itself or on somebody's device. */
function toFragment(html: string) {
  const fragment = document.createRange().createContextualFragment(cleanHtml(html))
  fragment.querySelectorAll('img:not([src^="http"], [src^="/"])').forEach((picture) => picture.remove())
  return fragment
}

/** What web pages make a line of, and what else stands on lines of its own. */
const textLine = 'div, p, section, article, aside, address, header, footer, figure, figcaption'
const heading = 'h1, h2, h3, h4, h5, h6'
const ownLine = `${textLine}, ${heading}, ul, ol, table, blockquote, pre`
const ownAttributes = ['href', 'src', 'alt', 'width', 'height', 'start', 'colspan', 'rowspan']

function rename(part: Element, tag: 'div' | 'h3') {
  const renamed = document.createElement(tag)
  renamed.append(...part.childNodes)
  part.replaceWith(renamed)
}

/** Gives a copied text the editor's own lines: with each of theirs, browsers copy hundreds of letters of style. */
function simplify(text: DocumentFragment) {
  for (const part of text.querySelectorAll<HTMLElement>('*')) {
    const isBare = part.tagName === 'SPAN' || (part.tagName === 'B' && /normal|400/.test(part.style.fontWeight))
    const holdsLines = [...part.childNodes].every((inner) => inner instanceof Element && inner.matches(ownLine))
    for (const name of part.getAttributeNames()) if (!ownAttributes.includes(name)) part.removeAttribute(name)
    if (isBare || (holdsLines && part.matches(textLine))) part.replaceWith(...part.childNodes)
    else if (part.matches(textLine)) rename(part, 'div')
    else if (part.matches(heading)) rename(part, 'h3')
  }
}

/** Makes an element a place to write, with the few tools that a description needs. */
export function createEditor(place: HTMLElement, html: string, onChange: () => void) {
  const squire = new Squire(place, { sanitizeToDOMFragment: toFragment })
  squire.setHTML(html)
  squire.addEventListener('input', onChange)
  squire.addEventListener('willPaste', (event) => {
    const { fragment } = (event as CustomEvent<{ fragment?: DocumentFragment }>).detail
    if (!fragment) return
    simplify(fragment)
    if (fragment.lastElementChild?.matches('table')) fragment.append(squire.createDefaultBlock()) // or nobody gets out of it
  })
  // Before Safari puts a composed word, it deletes the letters; where they are all there is, their line would go, too.
  const rest = document.createElement('div')
  rest.append(document.createElement('br'))
  const isDeleting = (event: Event) => /^delete.*Composition/.test((event as InputEvent).inputType)
  place.addEventListener('beforeinput', (event) => isDeleting(event) && place.append(rest))
  place.addEventListener('input', (event) => isDeleting(event) && rest.remove())

  /** Makes the lines that are marked, or hold the cursor, of another kind. */
  const changeLines = (from: string, to: 'div' | 'h3') =>
    squire.modifyBlocks((lines) => {
      for (const line of [...lines.children]) if (line.matches(from)) rename(line, to)
      return lines
    })

  return {
    squire,
    tools: {
      加粗: () => (squire.hasFormat('B') ? squire.removeBold() : squire.bold()),
      标题: () => (squire.hasFormat('H3') ? changeLines('h3', 'div') : changeLines(textLine, 'h3')),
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
export function finishedHtml(html: string, sizes: PictureSizes = new Map()) {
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
