import DOMPurify from 'dompurify'

DOMPurify.addHook('afterSanitizeAttributes', (element) => {
  if (!(element instanceof HTMLElement)) return
  element.style.removeProperty('position')
  if (element instanceof HTMLImageElement) {
    element.loading = 'lazy'
    element.alt ||= ''
  }
  // Other links would lead within the app's own address.
  if (!/^(https?|tel|mailto):/i.test(element.getAttribute('href') ?? '')) element.removeAttribute('href')
})

/**
 * Makes HTML from a server safe to show. Nothing in it runs, asks for input or takes on the app's own styles;
 * colours and alignment stay.
 */
export const cleanHtml = (html?: string | null) =>
  DOMPurify.sanitize(html ?? '', {
    USE_PROFILES: { html: true },
    FORBID_TAGS: ['style', 'form', 'input', 'textarea', 'select', 'button', 'map', 'area'],
    FORBID_ATTR: ['class', 'id'],
  })
