import { onShow, open, setStore, takeStore } from '@/host'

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
 * the form is on screen again, also when the phone has loaded the app anew in between.
 */
export function useTextEditor(type: 0 | 1, take: (html: string) => void) {
  onShow(() => {
    const written = takeStore('saveValue')
    if (written) take(written.html)
  })
  return (html: string) => {
    setStore('editor', html)
    return open('/package1/pages/mEditor/mEditor', { type })
  }
}
