const LOOK_EVERY_MS = 500
/** While there is more to do: others have most of the time. */
const NEXT_SLICE_MS = 30

let latestEnd = 0

/** Does a slice of work again and again. It says whether there was nothing left. */
export function keepLooking(work: () => boolean): { stop(): void } {
  let timer: ReturnType<typeof setTimeout>
  let turn: ReturnType<typeof setImmediate> | undefined
  function lookIn(milliseconds: number): void {
    timer = setTimeout(() => {
      // After long work, whoever asked for something meanwhile comes first.
      turn = setImmediate(look)
    }, milliseconds)
  }

  function look(): void {
    // What is due together runs without a pause, and whoever asks for something would wait for all.
    if (performance.now() - latestEnd < 1) {
      lookIn(1)
      return
    }
    let isDone = true
    try {
      isDone = work()
    } catch (error) {
      // On a full disk, say. What there is to do is written down, so the next look tries again.
      console.error(error)
    }
    latestEnd = performance.now()
    lookIn(isDone ? LOOK_EVERY_MS : NEXT_SLICE_MS)
  }

  lookIn(LOOK_EVERY_MS)
  return {
    stop() {
      clearTimeout(timer)
      clearImmediate(turn)
    },
  }
}
