import { duration } from '../motion/motion'
import { openSheetCount } from './openSheetCount'

/** How long to wait for a sheet to start closing. */
const START_TIMEOUT_MS = 2000

let closingsSoFar = 0
let closingCount = 0
let waiting: (() => void)[] = []

/** Call this when a sheet starts to close. Returns a function to call when it has closed. */
export function registerClosingSheet(): () => void {
  let isGone = false
  closingsSoFar += 1
  closingCount += 1
  return () => {
    if (isGone) return
    isGone = true
    closingCount -= 1
    if (closingCount > 0) return
    const next = waiting
    waiting = []
    for (const run of next) run()
  }
}

/** Calls `run` when the sheet or menu that is now closing has closed, so that the next one can open. */
export function afterSheetDismissed(run: () => void): void {
  const before = { closingsSoFar, open: openSheetCount.get() }
  const isUnchanged = () =>
    closingsSoFar === before.closingsSoFar && openSheetCount.get() === before.open
  const runOnceGone = () => (closingCount === 0 ? run() : waiting.push(run))
  setTimeout(() => {
    if (before.open > 0 && isUnchanged()) onceSheetStartsClosing(runOnceGone)
    else runOnceGone()
  }, duration.transitionMax)
}

/** On a slow device, it can take a while until the sheet starts to close. */
function onceSheetStartsClosing(run: () => void): void {
  const go = () => {
    clearTimeout(timeout)
    stop()
    // `registerClosingSheet` is called right after this, so wait for it.
    setTimeout(run)
  }
  const stop = openSheetCount.subscribe(go)
  const timeout = setTimeout(go, START_TIMEOUT_MS)
}
