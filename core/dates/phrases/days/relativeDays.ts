import { mondayOf, shiftDay } from '../../dayKeys'
import {
  MONTH_NAMES,
  NOUN,
  PLURAL_NEXT_TO_TIME,
  TODAY,
  TOMORROW,
  TONIGHT,
  WEEKDAY,
} from '../datePatterns'
import type { PartOfDay } from '../times/usualHours'
import type { Groups } from '../wordPattern'
import { type DayReading, type NamedDays, UNKNOWN_DAY } from './dayReading'
import { DISTANCE, distanceOf, shiftBy } from './distances'
import { comingWeekday, weekdayOfNextWeek } from './weekdays'

/** Their dates differ from year to year, or they last for days. */
const UNKNOWN_HOLIDAY =
  "(?:christmas|xmas|easter|thanksgiving|mothers? ?day|mother['’]s day|fathers? ?day|father['’]s day|bank holiday|half(?:-| )?term|payday|pancake day|diwali|eid|hanukkah)"

/** "Friday week", but not "Friday week 3 homework" */
const IN_A_WEEK = `week(?! (?:${NOUN}|\\d+(?!\\d| ?[ap]m|[:.]\\d)))`

/**
 * Days relative to today. The first match counts, so longer patterns come before shorter ones. The result null means
 * that the words aren't a date, undefined that a shorter pattern may match.
 */
export const RELATIVE_DAYS: DayReading[] = [
  [
    `(?:${TODAY}|(?<tomorrow>${TOMORROW})) ${IN_A_WEEK}`,
    ({ tomorrow }, today) => shiftDay(today, tomorrow ? 8 : 7),
  ],
  [TODAY, (_, today) => today],
  [TOMORROW, (_, today) => shiftDay(today, 1)],
  ['yesterday', (_, today) => shiftDay(today, -1)],
  [`(?:the )?day after ${TOMORROW}`, (_, today) => shiftDay(today, 2)],
  ['(?:the )?day before yesterday', (_, today) => shiftDay(today, -2)],
  [TONIGHT, (_, today) => partOf(today, 'night')],
  ['last night', (_, today) => partOf(shiftDay(today, -1), 'night')],
  ['this morning', (_, today) => partOf(today, 'morning')],
  ['this afternoon', (_, today) => partOf(today, 'afternoon')],
  ['this eve(?:ning)?', (_, today) => partOf(today, 'evening')],

  [
    `(?<!\\bonce )(?:in|within) (?:about |abt |around )?${DISTANCE}(?:['’]?s?['’]? time\\b)?(?! (?:before|b4|after|late|early)\\b)`,
    (words, today) => away(words, today, 1),
  ],
  [`${DISTANCE} from now`, (words, today) => away(words, today, 1)],
  [`${DISTANCE} ago`, (words, today) => away(words, today, -1)],

  [`${WEEKDAY} (?:of )?next week`, weekdayNextWeek],
  [`next week (?:on )?${WEEKDAY}`, weekdayNextWeek],
  [`${WEEKDAY} (?:of )?last week`, weekdayLastWeek],
  [`last week (?:on )?${WEEKDAY}`, weekdayLastWeek],
  [
    `(?:the )?${WEEKDAY} after next`,
    ({ weekday }, today) => shiftDay(weekdayOfNextWeek(weekday, today), 7),
  ],
  [`${WEEKDAY} ${IN_A_WEEK}`, ({ weekday }, today) => shiftDay(comingWeekday(weekday, today), 7)],
  [
    `${WEEKDAY} in ${DISTANCE}`,
    (words, today) => weeksAfter(comingWeekday(words.weekday, today), words),
  ],

  // Not for "next Fri 26 June", which already names the date.
  [`next ${WEEKDAY}(?! \\d\\d?(?:st|nd|rd|th| (?:${MONTH_NAMES})))`, weekdayNextWeek],
  // None names the next Friday: "the first Friday", "last Friday of term", "on a Friday", "Friday after Easter".
  [
    `(?:the )?(?:first|1st|second|2nd|third|3rd|fourth|4th|following) ${WEEKDAY}`,
    () => UNKNOWN_DAY,
  ],
  [`(?:the )?last ${WEEKDAY} (?:of|before)`, () => UNKNOWN_DAY],
  [`(?<=\\b(?:a|any|some) )${WEEKDAY}`, () => UNKNOWN_DAY],
  [
    `${WEEKDAY} (?:after|before) (?:the )?(?:easter|christmas|xmas|new year|half(?:-| )?term|term|holidays?)`,
    () => UNKNOWN_DAY,
  ],
  [
    `(?:last|past|previous|prev) ${WEEKDAY}`,
    ({ weekday }, today) => comingWeekday(weekday, shiftDay(today, -7)),
  ],
  // "Black Friday" isn't just the next Friday; "we sat" and "the sun" aren't days at all.
  [
    '(?<=\\b(?:good|black|cyber|easter|ash|palm|super|giving|pancake|shrove) )(?:mon|tues|wednes|fri|sun)day',
    () => UNKNOWN_DAY,
  ],
  ['(?<=\\b(?:i|we|he|she|they|who|the) )(?:sat|sun)', () => null],
  [
    `${WEEKDAY}(?:${PLURAL_NEXT_TO_TIME})?`,
    ({ weekday }, today, { isPast }) => {
      // On a Monday, "What did I save on Monday?" means a week ago, or people would say "today".
      const day = comingWeekday(weekday, isPast ? shiftDay(today, -7) : today)
      return { first: day, last: day, isWeekday: true }
    },
  ],

  ['(?:the )?weekend after next', (_, today) => weekendOf(shiftDay(today, 14))],
  // "The weekend of the fair", "rehearsal the day before"
  ['(?:the )?weekend of|the (?:day|night|week|weekend) (?:before|after)', () => UNKNOWN_DAY],
  [
    '(?:this|the) weekend',
    (_, today, { isPast }) => (isPast ? weekendOf(shiftDay(today, -5)) : weekendOf(today, today)),
  ],
  // "Weekend: clean the garage"
  [
    `(?<!\\b(?:a|last|next|long|every|each|their) )weekend(?! ${NOUN})`,
    (_, today, { saysWhen }) =>
      saysWhen ? { ...weekendOf(today, today), isWeak: true } : undefined,
  ],
  ['(?:the )?week after next', (_, today) => shiftDay(today, 14)],
  ['next weekend', (_, today) => weekendOf(shiftDay(today, 7))],
  ['last weekend', (_, today) => weekendOf(shiftDay(today, -7))],
  // "Proposal due end of week 5"
  [`(?:the )?(?:start|beginning|end) of week \\d\\d?(?!\\d| ?[ap]m|[:.]\\d)`, () => UNKNOWN_DAY],
  ['(?:the )?end of (?:(?:the|this) )?week|eow', (_, today) => comingWeekday('friday', today)],
  ['(?:the )?end of next week', (_, today) => weekdayOfNextWeek('friday', today)],
  // "Early next week" and "the middle of next month" don't name a day.
  [
    `(?:early|late|mid|middle of|sometime|some time)(?: |-)(?:in )?(?:this |next )?(?:week|month|${MONTH_NAMES})`,
    () => UNKNOWN_DAY,
  ],
  [
    `(?:in|during) (?:${MONTH_NAMES})(?! \\d)`,
    (_words, _today, { isPast }) => (isPast ? undefined : UNKNOWN_DAY),
  ],
  [UNKNOWN_HOLIDAY, () => UNKNOWN_DAY],
  ['(?<!\\b(?:early|late|mid|of) )next week', (_, today) => shiftDay(today, 7)],
  [
    '(?<!\\b(?:early|late|mid|of) )next month',
    (_, today) => shiftBy(today, { unit: 'month', count: 1 }),
  ],
]

function partOf(day: string, part: PartOfDay): NamedDays {
  return { first: day, last: day, part }
}

function away(words: Groups, today: string, sign: 1 | -1): NamedDays | string | null {
  const distance = distanceOf(words)
  if (distance?.unit !== 'minute') return distance && shiftBy(today, distance, sign)
  return { first: today, last: today, minutesFromNow: sign * distance.count }
}

function weekdayNextWeek({ weekday }: Groups, today: string): string {
  return weekdayOfNextWeek(weekday, today)
}

function weekdayLastWeek({ weekday }: Groups, today: string): string {
  return weekdayOfNextWeek(weekday, shiftDay(today, -14))
}

/** "Friday in 2 weeks". Undefined if it isn't whole weeks, so that "Friday" alone can match. */
function weeksAfter(day: string, words: Groups): string | undefined {
  const distance = distanceOf(words)
  const isWeeks = distance?.unit === 'day' && distance.count % 7 === 0
  return isWeeks ? shiftBy(day, distance) : undefined
}

/** Saturday and Sunday of the week of `day`, without days before `from`. */
function weekendOf(day: string, from = ''): NamedDays {
  const sunday = shiftDay(mondayOf(day), 6)
  const saturday = shiftDay(sunday, -1)
  return { first: saturday < from ? from : saturday, last: sunday }
}
