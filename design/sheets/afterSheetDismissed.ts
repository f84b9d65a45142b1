import { duration } from '../motion/motion'
import { openSheets } from './openSheets'

/** How long a sheet that was told to close may take to begin. */
const START_TIMEOUT_MS = 2000

let begun = 0
let leaving = 0
let waiting: (() => void)[] = []

/** A sheet begins to close. Returns the way to tell that it has gone. */
export function sheetLeaves(): () => void {
  let isGone = false
  begun += 1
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
  const before = { begun, open: openSheets.get() }
  const isUnchanged = () => begun === before.begun && openSheets.get() === before.open
  const runOnceGone = () => (leaving === 0 ? run() : waiting.push(run))
  setTimeout(() => {
    if (before.open > 0 && isUnchanged()) whenNextLeaves(runOnceGone)
    else runOnceGone()
  }, duration.transitionMax)
}

/** On a busy device, a sheet begins to close late. */
function whenNextLeaves(run: () => void): void {
  const go = () => {
    clearTimeout(longest)
    stop()
    // The sheet tells that it leaves in the same moment.
    setTimeout(run)
  }
  const stop = openSheets.subscribe(go)
  const longest = setTimeout(go, START_TIMEOUT_MS)
}
