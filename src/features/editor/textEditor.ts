import { onHandedBack, open, setStore } from '@/host'

declare module '@/host/storage' {
  interface Stored {
    /** The HTML that the editor page starts with. */
    editor: string
    /** What the editor page has made of it, for the form below. */
    saveValue: { html: string }
  }
}

/**
 * For a form with a formatted text: gives the function that opens the editor page with it. `take` gets the new text when
 * the form is on screen again.
 */
export function useTextEditor(type: 0 | 1, take: (html: string) => void) {
  onHandedBack('saveValue', ({ html }) => take(html))
  return (html: string) => {
    setStore('editor', html)
    return open('/package1/pages/mEditor/mEditor', { type })
  }
}
