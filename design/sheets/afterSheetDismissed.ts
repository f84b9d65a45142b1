import { duration } from '../motion/motion'
import { openSheetCount } from './openSheetCount'

/** How long to wait for a sheet to start closing. */
const START_TIMEOUT_MS = 2000

let closingsStarted = 0
let closingsUnfinished = 0
let waiting: (() => void)[] = []

/** Call this when a sheet starts to close. Returns a function to call when it has closed. */
export function registerClosingSheet(): () => void {
  let isGone = false
  closingsStarted += 1
  closingsUnfinished += 1
  return () => {
    if (isGone) return
    isGone = true
    closingsUnfinished -= 1
    if (closingsUnfinished > 0) return
    const next = waiting
    waiting = []
    for (const run of next) run()
  }
}

/** Waits for a sheet or menu to finish closing, so that the next one can open. */
export function afterSheetDismissed(run: () => void): void {
  const before = { closingsStarted, open: openSheetCount.get() }
  const isUnchanged = () =>
    closingsStarted === before.closingsStarted && openSheetCount.get() === before.open
  const runOnceGone = () => (closingsUnfinished === 0 ? run() : waiting.push(run))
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
    // A closing sheet lowers `openSheetCount` first and then calls `registerClosingSheet`, so wait for that call.
    setTimeout(run)
  }
  const stop = openSheetCount.subscribe(go)
  const timeout = setTimeout(go, START_TIMEOUT_MS)
}
