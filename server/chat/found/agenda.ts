import { mondayOf, shiftDay } from '@fendles/core/dates/dayKeys'
import type { DayRange } from '@fendles/core/dates/dayRange'
import { clockWording, dayKeyWording, timeWording } from '@fendles/core/dates/dayWording'
import { MONTH_NAMES } from '@fendles/core/dates/phrases/datePatterns'
import { lastDayOfMonth } from '@fendles/core/dates/phrases/days/distances'
import { monthOf } from '@fendles/core/dates/phrases/days/monthDays'
import { readDatePhrases } from '@fendles/core/dates/phrases/readDatePhrases'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import { bucketEventsByDay, eventReadWindow } from '@fendles/core/events/eventDays'
import { eventFieldsOf } from '@fendles/core/events/eventFields'
import { loadRepeatEngine } from '@fendles/core/events/repeats/loadRepeatEngine'
import type { NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { things } from '@fendles/core/schema/things'
import { type DueFields, livedDayOf } from '@fendles/core/tasks/livedDay'
import { rowDayWording } from '@fendles/core/tasks/rowDayWording'
import { chosenNoteIdSql, OPEN_LIST_ROW_SQL } from '@fendles/core/tasks/taskConditions'
import { count } from '@fendles/core/wording/count'
import type { PersonClock } from '../../people/personClock'
import type { AccountRows } from '../../storage/accountRows'
import { withOwnTablesSql } from '../../storage/ownTables'
import { prepared } from '../../storage/prepared'
import { findRelevantWords } from './findRelevantWords'

/** Longer lists are cut, because the app has better pages for them. */
const MAX_TASKS = 20

const ABOUT_TASKS =
  /\b(?:(?:open |due )?(?:tasks?|to-?dos?)|(?:have|need|got) to do|have I got|(?:over)?due|deadlines|what(?:['’]s| is) on|agenda|appointments?|events?|plans|planned)\b/gi

/** "What do I have this week?" */
const WHAT_I_HAVE = /\bdo I have\b/i
/** "What did I save on 5 November?" and "What notes do I have this week?" */
const ABOUT_THE_PAST = /\b(?:did|notes?|saved)\b/i

const PERIOD = new RegExp(
  `\\b(?:(?:this|next) (?:week|month)|(?:in|for) (?:${MONTH_NAMES}))\\b(?! \\d)`,
  'i',
)

const IS_MONTH = new RegExp(`^in (?:${MONTH_NAMES})$`, 'i')

/** The days a question asks about, in the person's words and as dates. Null for all open tasks. */
type AskedDays = (DayRange & { period: string }) | null

/** What is to be done or happens on some days, or all open tasks. */
export type Agenda = {
  heading: string
  tasks: { text: string; noteId: NoteId }[]
  events: string[]
  /** The words for a month without tasks and events, such as "in May". */
  emptyMonth: string | null
}

/** Null if the question is about something else: "What do I need for the party tomorrow?" */
export async function findAgenda(
  rows: AccountRows,
  question: string,
  clock: PersonClock,
): Promise<Agenda | null> {
  const days = askedDays(question, clock)
  if (days === undefined) return null
  const tasks = openTasks(rows, days, clock)
  const events = days ? await eventsOn(rows, days, clock) : []
  const found = [
    tasks.length > 0 && count(tasks.length, 'open task'),
    events.length > 0 && count(events.length, 'event'),
  ]
  const amounts =
    found.filter(Boolean).join(' and ') || (days ? 'no tasks or events' : 'no open tasks')
  const heading = `You have ${amounts}${days ? ` ${days.period}` : ''}`
  const isEmptyMonth = !found.some(Boolean) && days !== null && IS_MONTH.test(days.period)
  return {
    heading,
    tasks: tasks.slice(0, MAX_TASKS),
    events,
    emptyMonth: isEmptyMonth ? days.period : null,
  }
}

/** Undefined if the question isn't about tasks and events. */
function askedDays(question: string, clock: PersonClock): AskedDays | undefined {
  const today = dayKeyInZone(clock.now, clock.zone)
  const named = daysNamedIn(question, clock, today)
  const rest = named ? `${question.slice(0, named.start)} ${question.slice(named.end)}` : question
  const otherWords = rest.replace(ABOUT_TASKS, ' ')
  const isAboutTasks = otherWords !== rest
  if (findRelevantWords(otherWords).length > 0) return undefined
  if (!named) return isAboutTasks ? null : undefined
  if (!isAboutTasks && ABOUT_THE_PAST.test(rest)) return undefined
  const { start, end, from, to } = named
  // "Today?" asks for the notes saved today.
  const isAboutPlans = isAboutTasks || WHAT_I_HAVE.test(rest)
  if (from < today || (from === today && !isAboutPlans)) return undefined
  const words = question.slice(start, end).replace(/^for /i, 'in ')
  // These words follow directly: "You have 2 open tasks tomorrow".
  if (/^(?:in |next|this|to)/i.test(words)) {
    return { period: words.charAt(0).toLowerCase() + words.slice(1), from, to }
  }
  const before = /\b(?:on|at|for) (?:the )?$/i.exec(question.slice(0, start))?.[0] ?? ''
  return { period: `${before.replace(/^for /i, 'on ')}${words}`, from, to }
}

/** Days and their position in the question. */
type NamedDays = DayRange & { start: number; end: number }

function daysNamedIn(question: string, clock: PersonClock, today: string): NamedDays | null {
  const phrase = readDatePhrases(question, clock).find(({ hasDay }) => hasDay)
  const period = PERIOD.exec(question)
  // A new task for "next week" is due on one day, but a question is about all days of that week.
  if (period && (!phrase || question.slice(phrase.start, phrase.end) === period[0])) {
    const [words] = period
    const { from, to } = daysOfPeriod(words.toLowerCase(), today)
    const start = period.index
    return { start, end: start + words.length, from: from < today ? today : from, to }
  }
  if (!phrase) return null
  const { start, end, from, to } = phrase
  return { start, end, from: from.day, to: to?.day ?? from.day }
}

/** The words are "this" or "next" and "week" or "month", or "in" or "for" and the name of a month. */
function daysOfPeriod(period: string, today: string): DayRange {
  const [which, name = ''] = period.split(' ')
  if (name === 'week') {
    const from = mondayOf(shiftDay(today, which === 'next' ? 7 : 0))
    return { from, to: shiftDay(from, 6) }
  }
  const month = monthOf(name === 'month' ? { which } : { month: name }, today)
  return { from: `${month}-01`, to: lastDayOfMonth(month) }
}

/** Reads one account's rows with the conditions that phones use for their task lists. */
const OPEN_TASKS_SQL = Sql`${withOwnTablesSql(Sql`items`, Sql`entities`, Sql`item_entities`)}
  SELECT entities.name AS text, entities.due_on AS dueOn, entities.due_time AS dueTime,
    entities.due_zone AS dueZone, items.id AS noteId
  FROM entities JOIN items ON items.id = ${chosenNoteIdSql(Sql`entities`)}
    LEFT JOIN entities parent_task ON parent_task.id = entities.parent_entity_id
  WHERE ${OPEN_LIST_ROW_SQL} ORDER BY entities.created_at, entities.id`

type OpenTask = DueFields & { text: string; noteId: NoteId }

function openTasks({ db, account }: AccountRows, days: AskedDays, { now, zone }: PersonClock) {
  const today = dayKeyInZone(now, zone)
  const all = prepared(db, OPEN_TASKS_SQL).all(account) as OpenTask[]
  return all
    .map((task) => ({ ...task, day: livedDayOf(task, zone) }))
    .filter(({ day }) => {
      if (!days) return true
      // As in the app, today's tasks include those that are overdue.
      return day !== null && day.key <= days.to && (day.key >= days.from || days.from === today)
    })
    .sort((a, b) => (a.day?.order ?? Number.MAX_VALUE) - (b.day?.order ?? Number.MAX_VALUE))
    .map(({ text, noteId, day }) => {
      // The heading already names the day.
      const isNamed = days !== null && days.from === days.to && day?.key === days.from
      const due = isNamed
        ? day?.time && clockWording(day.time)
        : day && rowDayWording(day, today)?.text
      return { text: due ? `${text} (${due})` : text, noteId }
    })
}

/** Leaves out calendars that the person has hidden, also if the phone no longer has them (`gone`). */
const MAY_HAPPEN_SQL = Sql`"kind" = 'event' AND "deleted_at" IS NULL AND "starts_at" < ?
  AND ("repeat_rule" IS NOT NULL OR "occurrence_of" IS NOT NULL OR coalesce("ends_at", "starts_at") >= ?)
  AND NOT EXISTS (SELECT 1 FROM synced_records link
    JOIN connections phone ON phone.account = link.account AND phone.id = link.connection_id
    JOIN json_each(phone.settings, '$.calendars') calendar ON calendar.key = link.external_parent_id
    WHERE link.account = entities.account AND link.local_id = entities.id
      AND link.origin = 'provider' AND link.deleted_at IS NULL
      AND json_extract(calendar.value,
        iif(json_extract(calendar.value, '$.gone'), '$.shownBeforeGone', '$.shown')) = 0)`

async function eventsOn(
  rows: AccountRows,
  { from, to }: NonNullable<AskedDays>,
  { now, zone }: PersonClock,
): Promise<string[]> {
  const window = eventReadWindow(from, to, zone)
  const events = rows.where(things, MAY_HAPPEN_SQL, window.to, window.from).map(eventFieldsOf)
  const { occurrencesInRange } = await loadRepeatEngine()
  const occurrences = occurrencesInRange({
    rows: events,
    fromDay: from,
    toDay: to,
    viewerZone: zone,
  }).map((one) => ({ ...one, name: one.row.name }))
  const today = dayKeyInZone(now, zone)
  return [...bucketEventsByDay(occurrences, from, to, zone)].flatMap(([day, onDay]) =>
    onDay.map(({ name, startsAt, allDay }) => {
      const when = [
        from !== to && dayKeyWording(day, today),
        !allDay && timeWording(startsAt, zone),
      ].filter(Boolean)
      return when.length > 0 ? `${name} (${when.join(', ')})` : name
    }),
  )
}
