import { requireOptionalNativeModule } from 'expo'
import { createPageClock } from './pageClock'

type ElapsedClock = { elapsed(): number; bootId(): string | null }

const phoneClock = requireOptionalNativeModule<ElapsedClock>('ElapsedClock')
const pageClock = createPageClock()

type SteadyReading = {
  milliseconds: number
  /** Another one after each start of the phone; null where the clock began with this process. */
  bootId: string | null
}

/** A clock that goes on while the device sleeps, and that nobody can set. */
export function readSteadyClock(): SteadyReading {
  return phoneClock
    ? { milliseconds: phoneClock.elapsed(), bootId: phoneClock.bootId() }
    : { milliseconds: pageClock(), bootId: null }
}
