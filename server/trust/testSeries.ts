import { type EventFields, eventFieldsOf } from '@fendles/core/events/eventFields'
import { timesOf } from '@fendles/core/events/eventTimes'
import {
  type EventOccurrence,
  occurrencesInRange,
} from '@fendles/core/events/repeats/occurrencesInRange'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import type { things } from '@fendles/core/schema/things'

/** The row of a series and the rows of its occurrences. */
export type SeriesRows = readonly StoredRow<typeof things>[]

/**
 * What people chose for a series and its occurrences. Keys about an occurrence begin with its
 * index, as in “3 is hidden”.
 */
export type SeriesChoices = Record<string, unknown>

export function occurrencesOf(rows: SeriesRows): EventOccurrence<EventFields>[] {
  const years = { fromDay: '2025-01-01', toDay: '2027-12-31' }
  return occurrencesInRange({ rows: rows.map(eventFieldsOf), ...years })
}

/** The occurrences that the series would have if it ended much later. */
export function plannedOccurrences(rows: SeriesRows): EventOccurrence<EventFields>[] {
  const series = rows.filter((row) => row.repeat_rule !== null)
  return occurrencesOf(
    series.map((row) => ({
      ...row,
      repeat_rule: `${row.repeat_rule}`.replace(/COUNT=\d+/, 'COUNT=25'),
      repeat_until: null,
    })),
  )
}

export function choicesOf(rows: SeriesRows): SeriesChoices {
  const planned = plannedOccurrences(rows)
  const choices: SeriesChoices = {}
  for (const event of rows.map(eventFieldsOf)) {
    if (event.occurrenceOf === null) {
      const { name, repeatRule } = event
      Object.assign(choices, { name, repeatRule, times: timesOf(event) })
      continue
    }
    const number = planned.findIndex((one) => one.occurrenceStart === event.occurrenceStart)
    choices[`${number} has a row`] = true
    if (event.hiddenInFendles) choices[`${number} is hidden`] = true
    if (event.overridden.includes('name')) choices[`${number} name`] = event.name
    if (event.overridden.includes('startsAt')) choices[`${number} times`] = timesOf(event)
  }
  return choices
}

export function shownOccurrences(rows: SeriesRows): string[] {
  return occurrencesOf(rows)
    .map(({ startsAt, row }) => `${startsAt} ${row.name}`)
    .sort()
}

export function expectedOccurrences(rows: SeriesRows, choices: SeriesChoices): string[] {
  const count = Number(/COUNT=(\d+)/.exec(String(choices.repeatRule))?.[1])
  return plannedOccurrences(rows)
    .flatMap(({ startsAt: planned }, number) => {
      // An occurrence with its own row stays even if the series now ends before it.
      const isThere = number < count || choices[`${number} has a row`] === true
      if (!isThere || choices[`${number} is hidden`] === true) return []
      const ownTimes = choices[`${number} times`] as { startsAt: string } | undefined
      const startsAt = new Date(ownTimes?.startsAt ?? planned).toISOString()
      return `${startsAt} ${choices[`${number} name`] ?? choices.name}`
    })
    .sort()
}
