import { useActiveTimezone } from './useActiveTimezone'
import { useToday } from './useToday'

export type Moment = { now: Date; zone: string }

/** Updates at midnight and when the app returns to the foreground. */
export function useMoment(): Moment {
  const zone = useActiveTimezone()
  return { now: useToday(zone), zone }
}
