import { nextTurn } from './nextTurn'

const CHECK_INTERVAL_MS = 500
/** The pause between slices of work. Leaves most of the time to requests. */
const SLICE_PAUSE_MS = 30

/** `work` returns true if there is nothing left to do for now. */
export function repeatInBackground(work: () => boolean): { stop(): void } {
  let timer: ReturnType<typeof setTimeout>
  let isStopped = false
  function runIn(milliseconds: number): void {
    timer = setTimeout(() => void nextTurn().then(run), milliseconds)
  }

  function run(): void {
    if (isStopped) return
    let isDone = true
    try {
      isDone = work()
    } catch (error) {
      // The disk may be full, for example. The work is stored in the database, so the next try continues with it.
      console.error(error)
    }
    runIn(isDone ? CHECK_INTERVAL_MS : SLICE_PAUSE_MS)
  }

  runIn(CHECK_INTERVAL_MS)
  return {
    stop() {
      isStopped = true
      clearTimeout(timer)
    },
  }
}
