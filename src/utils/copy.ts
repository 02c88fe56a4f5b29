import { copyText, toast } from '@/host'

/** Puts a text on the clipboard, and says so. */
export async function copy(text: string) {
  await copyText(text)
  toast('复制成功', { icon: 'success' })
}
