export const WEEKDAY_NAMES = '(?:mon|tues?|wed(?:nes|s)?|thu(?:rs?)?|fri|sat(?:ur)?|sun)(?:day)?'
export const MONTH_NAMES =
  'jan(?:uary)?|feb(?:ruary)?|mar(?:ch)?|apr(?:il)?|may(?! (?:also|be|have|need|not|or)\\b)|june?|july?|aug(?:ust)?|sept?(?:ember)?|oct(?:ober)?|nov(?:ember)?|dec(?:ember)?'

// Only abbreviated names include a full stop.
export const WEEKDAY = `(?<weekday>${WEEKDAY_NAMES})(?:(?<!day)\\.)?`
export const MONTH = `(?<month>${MONTH_NAMES})(?:(?<=\\b(?:[a-z]{3}|sept))(?<!may)\\.)?`

export const NUMBERS = 'one two three four five six seven eight nine ten eleven twelve'.split(' ')
const WEEKDAYS = ['mon', 'tue', 'wed', 'thu', 'fri', 'sat', 'sun']
const MONTHS = 'jan feb mar apr may jun jul aug sep oct nov dec'.split(' ')

/** 0 for Monday to 6 for Sunday. */
export function weekdayIndexOf(name: string): number {
  return WEEKDAYS.indexOf(name.slice(0, 3).toLowerCase())
}

/** 1 for January to 12 for December. */
export function monthNumberOf(name: string): number {
  return MONTHS.indexOf(name.slice(0, 3).toLowerCase()) + 1
}

/** Follows an hour in a pattern, to exclude days ("7 June") and durations ("5 days"). */
export const NOT_DAY_OR_DURATION =
  '(?! ?(?:jan|feb|mar(?:ch)?\\b|apr|may\\b|jun|jul|aug|sep|oct|nov|dec|(?:sec|min|hour|hr|day|night|week|wk|month|year|yr)s?\\b))'

const SMALL_WORDS = 'and|at|before|but|by|for|from|in|is|on|or|then|to|until|with'

/** A noun after a number or date, which changes its meaning: "the 5th element", "at 5 shops". */
export const NOUN = `(?!(?:${SMALL_WORDS})\\b)[a-z]`
