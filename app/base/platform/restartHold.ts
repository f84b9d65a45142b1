import { createWatchedValue } from '@fendles/core/values/createWatchedValue'

const holds = new Set<symbol>()
const isHeld = createWatchedValue(false)

/** No update restarts the app until this is let go, as it would cut off a recording for instance. */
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
