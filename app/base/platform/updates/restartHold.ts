import { createObservableValue } from '@fendles/core/values/createObservableValue'

const holds = new Set<symbol>()
const isHeld = createObservableValue(false)

/** Prevents updates from restarting the app, for example during a recording. */
export function holdUpdateRestart(): () => void {
  const hold = Symbol('hold')
  holds.add(hold)
  isHeld.set(true)
  return () => {
    holds.delete(hold)
    isHeld.set(holds.size > 0)
  }
}

export const isUpdateRestartHeld = isHeld.get
export const subscribeUpdateRestartHold = isHeld.subscribe
