import { requireOptionalNativeModule } from 'expo'
import { createPageClock } from './pageClock'

type ElapsedClock = { elapsed(): number; bootId(): string | null }

const phoneClock = requireOptionalNativeModule<ElapsedClock>('ElapsedClock')
const pageClock = createPageClock()

type SteadyReading = {
  milliseconds: number
  /** Changes when the phone restarts. Null if the clock started with this process. */
  bootId: string | null
}

/** A clock that continues while the device sleeps and that nobody can change. */
export function readSteadyClock(): SteadyReading {
  return phoneClock
    ? { milliseconds: phoneClock.elapsed(), bootId: phoneClock.bootId() }
    : { milliseconds: pageClock(), bootId: null }
}
