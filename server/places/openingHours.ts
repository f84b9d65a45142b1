import { isRecord } from '@fendles/core/values/recordOf'
import type { DataObject } from '../links/structuredData'
import { textOf, textsOf } from '../things/pageValues'

const DAYS = ['Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat', 'Sun']
const DAY_NAMES = ['Monday', 'Tuesday', 'Wednesday', 'Thursday', 'Friday', 'Saturday', 'Sunday']
/** The schema.org format: "Mo-Fr 09:00-17:00". */
const SPAN = /^([A-Z][A-Za-z, –-]{1,80}?):? +(\d{1,2}[:.]\d\d) ?[-–] ?(\d{1,2}[:.]\d\d)$/
const DAYS_OF_SPAN = /([A-Z][a-z]+)(?: ?(?:[-–]|to) ?([A-Z][a-z]+))?/g

const MAX_SPANS = 50
const MAX_LINE_LENGTH = 100

type Span = { days: number[]; times: string }

/** Consecutive days with the same hours share a line: "Mon–Fri 08:00–18:00". */
export function openingHours(place: DataObject): string[] | undefined {
  const { openingHoursSpecification, openingHours: written } = place
  const specified = [openingHoursSpecification].flat().slice(0, MAX_SPANS).flatMap(spanOf)
  if (specified.length > 0) return linesOf(specified)
  const texts = [written]
    .flat()
    .slice(0, MAX_SPANS)
    .filter((text) => typeof text === 'string')
    .flatMap((text) => textOf(text)?.split(/(?<=\d) *[;,] *(?=[A-Z])/) ?? [])
  const spans = texts.flatMap(spanIn)
  // If any of the texts has another format, all of them are shown as written.
  return spans.length === texts.length && spans.length > 0
    ? linesOf(spans)
    : textsOf(texts.map((text) => text.slice(0, MAX_LINE_LENGTH)))
}

function spanOf(value: unknown): Span[] {
  // Leaves out hours for certain dates, such as holidays, because they would still be shown a year later.
  if (!isRecord(value) || value.validFrom || value.validThrough) return []
  const names = [value.dayOfWeek].flat().map((day) => textOf(day)?.split('/').at(-1) ?? '')
  const days = names.flatMap(daysIn)
  const [opens, closes] = [timeOf(value.opens), timeOf(value.closes)]
  if (days.length === 0 || !opens || !closes) return []
  return [{ days, times: timesOf(opens, closes) }]
}

function spanIn(text: string): Span[] {
  const [, days = '', opens, closes] = SPAN.exec(text.trim()) ?? []
  const [from, until] = [timeOf(opens), timeOf(closes)]
  if (!from || !until) return []
  const found = daysIn(days)
  return found.length > 0 ? [{ days: found, times: timesOf(from, until) }] : []
}

/** Reads days such as "Monday", "Mo-Fr" or "Sat and Sun". Empty for other texts, such as "Summer: Mo-Fr". */
function daysIn(text: string): number[] {
  const more = text.replace(DAYS_OF_SPAN, '').replace(/,|and/g, '')
  const spans = [...text.matchAll(DAYS_OF_SPAN)].map(([, first = '', last = first]) => {
    return { start: dayOf(first), end: dayOf(last) }
  })
  if (more.trim() !== '' || spans.some(({ start, end }) => start < 0 || end < 0)) return []
  return spans.flatMap(({ start, end }) => {
    const length = ((end - start + 7) % 7) + 1
    return Array.from({ length }, (_, index) => (start + index) % 7)
  })
}

function dayOf(name: string): number {
  return DAY_NAMES.findIndex((day) => day.startsWith(name))
}

function timeOf(value: unknown): string | undefined {
  const [, written, minute, half] =
    /^T?(\d{1,2})[:.](\d\d)(?: ?([ap])\.?m)?/i.exec(textOf(value, 30) ?? '') ?? []
  const hour = half ? (Number(written) % 12) + (/p/i.test(half) ? 12 : 0) : Number(written)
  return hour <= 24 ? `${String(hour).padStart(2, '0')}:${minute}` : undefined
}

function timesOf(opens: string, closes: string): string {
  if (opens === closes) return opens === '00:00' ? 'closed' : 'all day'
  return opens === '00:00' && /^(?:23:59|24:00)$/.test(closes) ? 'all day' : `${opens}–${closes}`
}

function linesOf(spans: readonly Span[]): string[] {
  const ofDay = DAYS.map((_, day) => {
    const times = spans.filter(({ days }) => days.includes(day)).map(({ times }) => times)
    return [...new Set(times)].sort().join(', ')
  })
  const starts = DAYS.flatMap((_, day) => (ofDay[day] !== ofDay[day - 1] ? [day] : []))
  return starts.flatMap((start, index) => {
    const last = (starts[index + 1] ?? DAYS.length) - 1
    const days = last === start ? DAYS[start] : `${DAYS[start]}–${DAYS[last]}`
    return ofDay[start] ? [`${days} ${ofDay[start]}`] : []
  })
}
