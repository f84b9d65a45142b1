import { mondayOf, shiftDay } from '../../dayKeys'
import { MONTH_NAMES, PLURAL_NEXT_TO_TIME, TOMORROW, WEEKDAY } from '../datePatterns'
import type { PartOfDay } from '../times/usualHours'
import type { Groups } from '../wordPattern'
import type { DayReading, NamedDays } from './dayReading'
import { DISTANCE, distanceOf, shiftBy } from './distances'
import { comingWeekday, weekdayOfNextWeek } from './weekdays'

/** Days relative to today. The first match counts, so longer patterns come before shorter ones. */
export const RELATIVE_DAYS: DayReading[] = [
  ['today', (_, today) => today],
  [TOMORROW, (_, today) => shiftDay(today, 1)],
  ['yesterday', (_, today) => shiftDay(today, -1)],
  [`(?:the )?day after ${TOMORROW}`, (_, today) => shiftDay(today, 2)],
  ['(?:the )?day before yesterday', (_, today) => shiftDay(today, -2)],
  ['tonight|tonite', (_, today) => partOf(today, 'night')],
  ['last night', (_, today) => partOf(shiftDay(today, -1), 'night')],
  ['this morning', (_, today) => partOf(today, 'morning')],
  ['this afternoon', (_, today) => partOf(today, 'afternoon')],
  ['this evening', (_, today) => partOf(today, 'evening')],

  [`(?:in|within) ${DISTANCE}`, (words, today) => away(words, today, 1)],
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
  [`${WEEKDAY} week(?! ?\\w)`, ({ weekday }, today) => shiftDay(comingWeekday(weekday, today), 7)],
  [
    `${WEEKDAY} in ${DISTANCE}`,
    (words, today) => weeksAfter(comingWeekday(words.weekday, today), words),
  ],
  [`${DISTANCE} today`, (words, today) => weeksAfter(today, words)],
  [`${DISTANCE} ${TOMORROW}`, (words, today) => weeksAfter(shiftDay(today, 1), words)],

  // Not for "next Fri 26 June", which already names the date.
  [`next ${WEEKDAY}(?! \\d\\d?(?:st|nd|rd|th| (?:${MONTH_NAMES})))`, weekdayNextWeek],
  [
    `(?:last|past|previous|prev) ${WEEKDAY}`,
    ({ weekday }, today) => comingWeekday(weekday, shiftDay(today, -7)),
  ],
  // "Black Friday" isn't just the next Friday; "we sat" and "the sun" aren't days at all.
  [
    '(?<=\\b(?:good|black|cyber|easter|ash|palm|super|giving) )(?:mon|tues|wednes|fri|sun)day',
    () => null,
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

  [
    '(?:this|the) weekend',
    (_, today, { isPast }) => (isPast ? weekendOf(shiftDay(today, -5)) : weekendOf(today, today)),
  ],
  ['next weekend', (_, today) => weekendOf(shiftDay(today, 7))],
  ['last weekend', (_, today) => weekendOf(shiftDay(today, -7))],
  ['(?:the )?end of (?:the|this) week', (_, today) => comingWeekday('friday', today)],
  ['(?:the )?end of next week', (_, today) => weekdayOfNextWeek('friday', today)],
  // "Early next week" and "the middle of next month" don't name a day.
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

/** "Friday in 2 weeks", "2 weeks tomorrow". "2 days today" means nothing. */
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
