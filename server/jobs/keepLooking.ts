import { nextTurn } from './nextTurn'

const LOOK_EVERY_MS = 500
/** While there is more to do: others have most of the time. */
const NEXT_SLICE_MS = 30

/** Does a slice of work again and again. It says whether there was nothing left. */
export function keepLooking(work: () => boolean): { stop(): void } {
  let timer: ReturnType<typeof setTimeout>
  let isStopped = false
  function lookIn(milliseconds: number): void {
    timer = setTimeout(() => void nextTurn().then(look), milliseconds)
  }

  function look(): void {
    if (isStopped) return
    let isDone = true
    try {
      isDone = work()
    } catch (error) {
      // On a full disk, say. What there is to do is written down, so the next look tries again.
      console.error(error)
    }
    lookIn(isDone ? LOOK_EVERY_MS : NEXT_SLICE_MS)
  }

  lookIn(LOOK_EVERY_MS)
  return {
    stop() {
      isStopped = true
      clearTimeout(timer)
    },
  }
}
