import { z } from 'zod'
import { parseStoredTime } from '../../things/parseStoredTime'
import { canonicalJson } from '../../values/isSameValue'

const text = z.string().nullable().optional()
const number = z.number().nullable().optional()
const record = z.record(z.string(), z.unknown()).optional()

/** The fields of a thing as the device had them when the change was made. */
export const thingExpectationSchema = z.strictObject({
  name: z.string().optional(),
  googlePlaceId: text,
  formattedAddress: text,
  lat: number,
  lng: number,
  state: text,
  stateAt: text,
  stateChangeId: text,
  dueOn: text,
  dueTime: text,
  dueZone: text,
  attributes: record,
  attributeMeta: record,
  startsAt: text,
  endsAt: text,
  allDay: z.boolean().optional(),
  timezone: text,
  venueEntityId: text,
  recurrence: text,
  remind: text,
})

export type ThingExpectation = z.infer<typeof thingExpectationSchema>

const INSTANT_FIELDS = new Set(['stateAt', 'startsAt', 'endsAt'])

export function thingFieldsMatch(
  current: { [Field in keyof ThingExpectation]?: unknown },
  expected: ThingExpectation,
): boolean {
  const facts: Record<string, unknown> = current
  return Object.entries(expected).every(
    ([field, value]) => comparable(field, facts[field]) === comparable(field, value),
  )
}

/** Normalizes different notations of the same value. */
function comparable(field: string, value: unknown): unknown {
  if (typeof value === 'string' && INSTANT_FIELDS.has(field)) return parseStoredTime(value) ?? value
  if (typeof value === 'string' && field === 'dueTime') {
    return value.replace(/^(\d{2}:\d{2}):00(?:\.0+)?$/, '$1')
  }
  return canonicalJson(value ?? null)
}
