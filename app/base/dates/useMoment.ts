import { useActiveTimezone } from './useActiveTimezone'
import { useToday } from './useToday'

/** The current time and time zone, for texts that depend on them. */
export type Moment = { now: Date; zone: string }

/** Updates at midnight. */
export function useMoment(): Moment {
  const zone = useActiveTimezone()
  return { now: useToday(zone), zone }
}
