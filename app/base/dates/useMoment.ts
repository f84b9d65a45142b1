import { useActiveTimezone } from './useActiveTimezone'
import { useToday } from './useToday'

export type Moment = { now: Date; zone: string }

/** Updates at midnight. */
export function useMoment(): Moment {
  const zone = useActiveTimezone()
  return { now: useToday(zone), zone }
}
