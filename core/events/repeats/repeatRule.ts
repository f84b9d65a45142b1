export const WEEKDAYS = ['MO', 'TU', 'WE', 'TH', 'FR', 'SA', 'SU'] as const
export const FREQUENCIES = [
  'YEARLY',
  'MONTHLY',
  'WEEKLY',
  'DAILY',
  'HOURLY',
  'MINUTELY',
  'SECONDLY',
] as const

export type Weekday = (typeof WEEKDAYS)[number]
export type Frequency = (typeof FREQUENCIES)[number]

/** An RRULE as defined in RFC 5545. */
export type RepeatRule = {
  freq: Frequency
  interval: number
  count: number | null
  until: string | null
  bySecond: number[]
  byMinute: number[]
  byHour: number[]
  byDay: { weekday: Weekday; nth: number | null }[]
  byMonthDay: number[]
  byYearDay: number[]
  byWeekNo: number[]
  byMonth: number[]
  bySetPos: number[]
  weekStart: Weekday | null
}

export type RepeatReading =
  | { kind: 'none' }
  | { kind: 'unreadable'; text: string; reason: string }
  | {
      kind: 'rules'
      rules: RepeatRule[]
      /**
       * Occurrences to leave out (`exdates`) and to add (`rdates`). Each is a day, a local time, or
       * a UTC time that ends in "Z".
       */
      exdates: string[]
      rdates: string[]
    }
