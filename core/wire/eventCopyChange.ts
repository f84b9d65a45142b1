// Nothing uses this yet.

import { z } from 'zod'
import { eventInstantSchema } from '../events/eventTimes'

/** The fields of an event in the phone's calendar. A change contains only the changed fields. */
const copyFieldsSchema = z.object({
  name: z.string().optional(),
  startsAt: eventInstantSchema.nullish(),
  endsAt: eventInstantSchema.nullish(),
  allDay: z.boolean().optional(),
  timezone: z.string().nullish(),
  venueEntityId: z.string().nullish(),
  repeatRule: z.string().nullish(),
  overridden: z.array(z.string()).optional(),
})

const changeSchema = z.object({
  kind: z.enum(['one_off', 'series', 'occurrence']),
  entityId: z.string(),
  occurrenceOf: z.string().optional(),
  occurrenceStart: z.string().optional(),
  /** Missing if the copy is new. */
  from: copyFieldsSchema.optional(),
  to: copyFieldsSchema,
})

/** A change that somebody made to an event's copy in the phone's calendar. */
export const eventCopyChangeSchema = changeSchema.check(({ value, issues }) => {
  for (const { path, message } of problemsOf(value)) {
    issues.push({ code: 'custom', input: value, path, message })
  }
})

type Problem = { path: string[]; message: string }

function problemsOf(change: z.infer<typeof changeSchema>): Problem[] {
  const { kind, entityId, occurrenceOf, occurrenceStart, from, to } = change
  const isSeries = kind === 'series'
  const isOccurrence = kind === 'occurrence'
  const rules: [applies: boolean, path: string[], message: string][] = [
    [
      isSeries && to.repeatRule === null,
      ['to', 'repeatRule'],
      'a series needs its repeat rule; to stop a repeat, send the event as one_off',
    ],
    [
      isSeries && to.repeatRule === undefined && from === undefined,
      ['to', 'repeatRule'],
      'a series needs its repeat rule',
    ],
    [
      to.venueEntityId != null,
      ['to', 'venueEntityId'],
      'a copy only clears a place, it never sets one',
    ],
    [!isSeries && to.repeatRule != null, ['to', 'repeatRule'], 'only a series has a repeat rule'],
    [
      isOccurrence && (occurrenceOf === undefined || occurrenceStart === undefined),
      ['occurrenceOf'],
      'an occurrence needs its series and its original start',
    ],
    [
      isOccurrence && occurrenceOf === entityId,
      ['occurrenceOf'],
      'an occurrence is not its own series',
    ],
    [
      !isOccurrence && (occurrenceOf !== undefined || occurrenceStart !== undefined),
      ['occurrenceOf'],
      'only an occurrence names a series',
    ],
    [
      !isOccurrence && (to.overridden ?? []).length > 0,
      ['to', 'overridden'],
      'only an occurrence overrides its series',
    ],
  ]
  return rules.filter(([applies]) => applies).map(([, path, message]) => ({ path, message }))
}
