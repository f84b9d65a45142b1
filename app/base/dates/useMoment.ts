import { useActiveTimezone } from './useActiveTimezone'
import { useToday } from './useToday'

/** When and where the person reads something, for words that depend on it. */
export type Moment = { now: Date; zone: string }

/** Another one when it is midnight there. */
export function useMoment(): Moment {
  const zone = useActiveTimezone()
  return { now: useToday(zone), zone }
}
