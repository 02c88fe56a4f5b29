import { getCurrentScope } from 'vue'
import { DeviceError, RequestError, toast } from '@/host'

/** Work that ends here without a word: the user has been told already, or need not be. */
export class HandledError extends Error {}

/** What was answered. After a refusal, which has been told, nothing is known: a list isn't empty, nor a thing gone. */
export function unlessRefused<Answer>(answer: Answer | undefined): Answer {
  if (answer === undefined) throw new HandledError('refused')
  return answer
}

const offline = 'request:fail offline'
export const timedOut = 'request:fail timeout'
/** Somebody has looked for what was sent, and it isn't there. */
export const missing = 'request:fail missing'
export const doubtful = '网络中断，可能已经办好，请核对后再操作'

/**
 * Whether something that failed may have been done all the same. It can't where nothing has left the phone, nor where
 * somebody has looked.
 */
export const mayBeDone = (error: unknown) => error instanceof RequestError && ![offline, missing].includes(error.errMsg)

/**
 * What people read last of their own doing, such as that a change may have been done. Nothing covers it until a server
 * answers again: what pages read meanwhile fails without a word, and is read again.
 */
interface LastWord {
  /** The change, where no answer to it came. */
  change?: string
  /** The page has looked what became of it, in vain. */
  hasLooked: boolean
}
let lastWord: LastWord | undefined

/** Keeps the word that people read now. */
export const keepWord = (change?: string) => void (lastWord = { change, hasLooked: false })
export const isWordKept = () => Boolean(lastWord)
/** This change may be done, and its page doesn't know yet: it must not be sent again. */
export const isUnsettled = (change: string) => Boolean(lastWord?.hasLooked) && lastWord?.change === change

/** For a question: gives what to do with its answer, which shows that the line works again. */
export function awaitAnswer() {
  const word = lastWord
  return () => void (lastWord === word && (lastWord = undefined)) // an older question tells nothing about the line now
}

/**
 * For work that may have been done although no answer came, and that `change` doesn't do: says so in these words. What
 * the page reads next stays silent then, see `useRereading`.
 */
export function tellDoubt(error: unknown, words = doubtful) {
  if (!mayBeDone(error)) throw error
  keepWord()
  toast(words, { duration: 3000 })
}

/** For what a page reads by itself: where it fails nobody is told, and it is repeated, see `useRereading`. */
export function quietly(read: () => unknown) {
  if (!isWordKept()) keepWord()
  read()
}

/** What needs no further word: it has been said, or the user has cancelled something on the phone. */
function isTold(error: unknown) {
  if (error instanceof DeviceError) return error.errMsg.includes('cancel')
  return error instanceof HandledError || (error instanceof RequestError && error.errMsg === timedOut && !isWordKept())
}

/** For work that failed and that nobody else speaks for, such as whatever nobody has caught. */
export function tellFailure(error: unknown) {
  if (isTold(error)) return
  console.error(error)
  if (!(error instanceof RequestError)) toast('出了点问题，请再试一次')
  else toast(error.errMsg === offline ? '没有网络，请连上网络后再试' : '网络开小差了，请稍后再试')
}

const [firstWait, longestWait] = [3000, 30_000]

/**
 * For whatever reads a page's record or list: gives what to do when that fails. Mostly it is told. After a change without
 * an answer "try again" would be the wrong word: the reading then stays silent, and is repeated, ever more slowly, until
 * it succeeds or who asks is gone.
 */
export function useRereading() {
  const scope = getCurrentScope()
  let timer: ReturnType<typeof setTimeout>
  let word: LastWord | undefined
  let wait = firstWait
  return (error: unknown, readAgain: () => unknown) => {
    if (!lastWord || !(error instanceof RequestError)) return tellFailure(error)
    lastWord.hasLooked = true
    wait = word === lastWord ? Math.min(wait * 1.5, longestWait) : firstWait
    word = lastWord
    clearTimeout(timer)
    timer = setTimeout(() => scope?.active !== false && readAgain(), wait)
  }
}
