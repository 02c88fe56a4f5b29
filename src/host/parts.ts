import { DeviceError } from './deviceError'
import { confirm, toast } from './dialogs'
import { restartApp } from './system'

/** Some servers answer with the app's page where a release has replaced a file. */
const isFile = ({ ok, headers }: Response) => ok && !headers.get('Content-Type')?.startsWith('text/html')

/** Whether a file has arrived: then the browser keeps it, if the server lets it. */
const isHere = (file: string) => fetch(file, { cache: 'only-if-cached', mode: 'same-origin' }).then(isFile, () => false)

async function fetchAnew(file: string) {
  const answer = await fetch(file, { cache: 'reload' })
  await answer.blob() // the whole of it
  return answer
}

/**
 * Fetches the files that did not come. Safari remembers that until they are fetched anew, Firefox until the app is
 * loaded anew; so must an app whose release has been replaced.
 */
export async function fetchFilesAnew(): Promise<'there' | 'gone' | 'unreachable'> {
  const links = document.querySelectorAll<HTMLLinkElement>('link[rel=modulepreload], link[rel=stylesheet]')
  try {
    const [app, ...files] = await Promise.all([
      fetchAnew(location.pathname).then(({ ok }) => ok),
      ...Array.from(links, async ({ href }) => (await isHere(href)) || isFile(await fetchAnew(href))),
    ])
    return app && files.every(Boolean) ? 'there' : 'gone'
  } catch {
    return 'unreachable'
  }
}

/** Loads a part of the app that a tap needs; when it can't be had, the user is told and may open the app anew. */
export async function loadPart<Part>(load: () => Promise<Part>): Promise<Part> {
  try {
    return await load()
  } catch {
    const state = await fetchFilesAnew()
    const part = state === 'there' && (await load().catch(() => undefined))
    if (part) return part
    if (state === 'unreachable') toast('网络开小差了，请稍后再试')
    else if (await confirm('提示', '这一部分没有加载出来，重新打开应用再试试？', '重新打开')) restartApp()
    throw new DeviceError('loadPart:fail cancel')
  }
}
