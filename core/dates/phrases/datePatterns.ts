// The last part matches common misspellings. In typed lines, `correctLine` finds more.
export const WEEKDAY_NAMES =
  '(?:(?:mon|tues?|wed(?:nes|s)?|thu?rs?|thu|fri|sat(?:ur)?|sun)(?:day)?|(?:tus|we(?:dn|n|nd)s|thrus|fir|satru)day)'
export const MONTH_NAMES =
  'jan(?:uary)?|feb(?:ruary)?|mar(?:ch)?|apr(?:il)?|may(?! (?:also|be|have|need|not|or)\\b)|june?|july?|aug(?:ust)?|sept?(?:ember)?|oct(?:ober)?|nov(?:ember)?|dec(?:ember)?'

// Only abbreviated names include a full stop.
export const WEEKDAY = `(?<weekday>${WEEKDAY_NAMES})(?:(?<!day)\\.)?`
export const MONTH = `(?<month>${MONTH_NAMES})(?:(?<=\\b(?:[a-z]{3}|sept))(?<!may)\\.)?`

export const TODAY = '(?:today|2day)'
export const TONIGHT = '(?:tonight|tonite|2night|2nite)'
export const TOMORROW =
  '(?:tom+[ao]r+o?w|tomoro|tomoz|tomo|tom+r+o?w|tmrw|tmr+o?w|tmr|tmw|2mor+ow?|2mrw|2moz)'
export const UNTIL = "(?:until|['’]?till?)"
/** Between the first and the last day: "3 to 17 August". Some people mix languages: "3.8. bis 17.8." */
export const UP_TO = `(?:to|thru|through|bis|${UNTIL})`
/** All that is between the two ends of a range. */
export const RANGE = new RegExp(`^(?:[^\\S\\n\\r]?[-–—][^\\S\\n\\r]?|\\s${UP_TO}\\s)$`, 'i')
/** What bookings say before the time when a journey, a stay or a rental ends. */
export const ARRIVES =
  /\b(?:arr(?:iv(?:e|es|ing|al))?|land(?:s|ing)|ends?|check(?:ing)?[- ]?out|drop[- ]?off)\b[.:]?(?: (?:at|on|by))? $/i

/** A day by name, which may follow a time: "7 tomorrow". */
export const DAY_NAME = `(?:${TODAY}|${TONIGHT}|${TOMORROW}|(?:this |next )?${WEEKDAY_NAMES}|this (?:morning|afternoon|eve(?:ning)?))`

const SMALL_WORDS = `after|and|at|b4|before|beginning|between|btwn?|but|by|except|for|from|half past|in|is|noon|on|or|quarter|starting|then|to|${UNTIL}|with`

/** A noun after a number or date, which changes its meaning: "the 5th element", "at 5 shops". */
export const NOUN = `(?!(?:${SMALL_WORDS})\\b)[a-z]`

/**
 * The end of "Tuesdays" in "Tuesdays 4pm" and "4pm on Tuesdays". Away from a time, the word is
 * often part of a name: "Fridays for Future".
 */
export const PLURAL_NEXT_TO_TIME = `(?<=day)s(?:(?= (?:at |from )?(?:\\d|noon\\b))|(?<=(?:\\d(?::\\d\\d| ?[ap]m)|\\bat \\d\\d?) (?:on )?[a-z]+)(?! (?:for\\b|${NOUN})))`

export const NUMBERS = 'one two three four five six seven eight nine ten eleven twelve'.split(' ')
const DATE_NAMES =
  `first second third fourth fifth sixth seventh eighth ninth tenth eleventh twelfth thirteenth fourteenth
  fifteenth sixteenth seventeenth eighteenth nineteenth twentieth twenty-first twenty-second twenty-third
  twenty-fourth twenty-fifth twenty-sixth twenty-seventh twenty-eighth twenty-ninth thirtieth thirty-first`.split(
    /\s+/,
  )
export const DATE_NAME = `(?:${DATE_NAMES.join('|').replaceAll('-', '(?: |-)')})`

/** 1 for "first" to 31 for "thirty-first" */
export function dateNamed(name = ''): number {
  return DATE_NAMES.indexOf(name.toLowerCase().replace(/\s+/, '-')) + 1
}

/** Whether something is due on the day that begins at `start`: "by Friday", "deadline: 5 May". */
export function isDeadline(text: string, start: number): boolean {
  const before = text.slice(Math.max(0, start - 14), start)
  return /\b(?:by|before|b4|due|deadline)(?: on)?:?\s$/i.test(before)
}

// Only the first letters, because misspelt names differ after them: "thrusday".
const WEEKDAYS = [/^m/i, /^t[eu]/i, /^w/i, /^th/i, /^f/i, /^sa/i, /^su/i]
const MONTHS = 'jan feb mar apr may jun jul aug sep oct nov dec'.split(' ')

/** 0 for Monday to 6 for Sunday. */
export function weekdayIndexOf(name: string): number {
  return WEEKDAYS.findIndex((letters) => letters.test(name))
}

export function weekdaysIn(text: string): number[] {
  return [...new Set((text.match(ANY_WEEKDAY) ?? []).map(weekdayIndexOf))].sort()
}

const ANY_WEEKDAY = new RegExp(`\\b${WEEKDAY_NAMES}s?\\b`, 'gi')

/** 1 for January to 12 for December. */
export function monthNumberOf(name: string): number {
  return MONTHS.indexOf(name.slice(0, 3).toLowerCase()) + 1
}

/** Follows an hour in a pattern, to exclude days ("7 June") and durations ("5 days"). */
export const NOT_DAY_OR_DURATION =
  '(?! ?(?:jan|feb|mar(?:ch)?\\b|apr|may\\b|jun|jul|aug|sep|oct|nov|dec|(?:sec|min|hour|hr|day|night|week|wk|month|year|yr)s?\\b))'
