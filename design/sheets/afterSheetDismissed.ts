import { duration } from '../motion/motion'

let leaving = 0
let waiting: (() => void)[] = []

/** A sheet begins to close. Returns the way to tell that it has gone. */
export function sheetLeaves(): () => void {
  let isGone = false
  leaving += 1
  return () => {
    if (isGone) return
    isGone = true
    leaving -= 1
    if (leaving > 0) return
    const next = waiting
    waiting = []
    for (const run of next) run()
  }
}

/** Runs `run` when a sheet or menu that closes now has gone, so that the next one can open. */
export function afterSheetDismissed(run: () => void): void {
  // On a busy device, a sheet takes longer than its motion.
  setTimeout(() => (leaving === 0 ? run() : waiting.push(run)), duration.transitionMax)
}
