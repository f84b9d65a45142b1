import { nextTurn } from './nextTurn'

const LOOK_EVERY_MS = 500
/** The pause between two slices of work, which leaves most of the time to requests. */
const NEXT_SLICE_MS = 30

/** Repeats a slice of work as long as the server runs. `work` returns whether nothing was left to do. */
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
      // For example because the disk is full. The work is stored in the database, so the next try continues with it.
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
