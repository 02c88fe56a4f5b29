import { nextTick, watch } from 'vue'
import { decide, isWaiting, stopWaiting } from './dialogs'
import { appCovered, closeScreens, takeBackKey, topLayer } from './layers'
import { pressBack, topPage } from './pages'

const after = (ms = 0) => new Promise((resolve) => setTimeout(resolve, ms))
const patience = 2000

/** What the back key waits for. */
let held: { hasArrived: boolean } | undefined

/**
 * To be told of whatever is sent, and of what a form asks for right before. While the loading indicator shows for it, the
 * phone's back key waits, too: once it has arrived the key does what it always does, otherwise its user is still there,
 * with what they wrote.
 */
export function whileSent<Answer>(work: Promise<Answer>, isDone: (answer: Answer) => boolean = Boolean) {
  const arrived = work.then(isDone, () => false)
  void nextTick(async () => {
    if (!isWaiting()) return // it is sent in the background
    const hold = (held ??= holdBack())
    hold.hasArrived = await arrived
  })
  return work
}

/** Holds the back key until the whole work has ended. */
function holdBack() {
  const hold = { hasArrived: false }
  const page = topPage.value
  const below = topLayer()
  const letGo = takeBackKey(press, page?.view)
  const isOver = () => held !== hold
  let isPressed = false
  let question: Promise<unknown> | undefined

  async function press() {
    if (isPressed) return
    isPressed = true
    await after(patience)
    if (isOver()) return
    if (appCovered.value) return void (isPressed = false) // the user is being asked already
    question = decide('提示', '还没有提交好，现在离开可能要重来。', '离开', '继续等待')
    const leaves = await question
    question = undefined
    if (isOver()) return
    isPressed = false
    if (!leaves) return
    end()
    stopWaiting()
    void pressBack()
  }

  function end() {
    stop()
    letGo()
    held = undefined
  }
  const stop = watch(isWaiting, async () => {
    await after() // one request may follow the other
    if (isWaiting() || isOver()) return
    end()
    if (question) closeScreens()
    await question
    if (isPressed && hold.hasArrived) void pressBack(() => topPage.value === page && topLayer() === below)
  })
  return hold
}
