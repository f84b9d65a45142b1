import { z } from 'zod'
import { parseStoredTime } from '../../things/parseStoredTime'
import { isRecord } from '../../values/recordOf'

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
function comparable(field: string, value: unknown): string {
  const plain = value instanceof Date ? value.toISOString() : value
  if (typeof plain === 'string' && INSTANT_FIELDS.has(field)) {
    return String(parseStoredTime(plain) ?? JSON.stringify(plain))
  }
  if (typeof plain === 'string' && field === 'dueTime') {
    return JSON.stringify(plain.replace(/^(\d{2}:\d{2}):00(?:\.0+)?$/, '$1'))
  }
  return JSON.stringify(inFixedOrder(plain))
}

function inFixedOrder(value: unknown): unknown {
  if (value instanceof Date) return value.toISOString()
  if (Array.isArray(value)) return value.map(inFixedOrder)
  if (!isRecord(value)) return value ?? null
  const keys = Object.keys(value).sort()
  return Object.fromEntries(keys.map((key) => [key, inFixedOrder(value[key])]))
}
