import { writesDayFirst } from '@fendles/core/dates/writesDayFirst'
import type { AccountRows } from '../storage/accountRows'
import { readSettings } from './personSettings'

export type PersonClock = {
  now: Date
  zone: string
  /** Whether the person writes 5 January as "5/1". */
  dayFirst: boolean
}

export function clockOf(rows: AccountRows): PersonClock {
  const { timezone, locale } = readSettings(rows.db, rows.account)
  return {
    now: new Date(),
    zone: timezone ?? 'UTC',
    dayFirst: locale !== null && writesDayFirst(locale),
  }
}
