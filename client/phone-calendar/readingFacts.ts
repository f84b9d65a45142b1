import type { SyncedFields } from '@fendles/core/events/phone-calendar/calendarFields'
import { newId } from '@fendles/core/ids/recordId'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { isRecord } from '@fendles/core/values/recordOf'
import { z } from 'zod'
import { readLibraryFacts, writeLibraryFact } from '../database/libraryFactTable'
import type { LibraryDatabase, LibraryReader, LibraryTransaction } from '../database/port'
import { PHONE_READING_FACTS } from '../writes/events/phoneCalendarFacts'
import { seriesEditSchema } from '../writes/events/phoneSeries'

// What the phone stores about its calendar readings. Each is a library fact in JSON. A link connects an event of
// the library with its copy in the phone's calendar.

const failureSchema = z.object({
  at: z.string(),
  /** "guarded": many events went missing at once, so none were deleted. */
  reason: z.enum(['permission', 'store', 'guarded', 'write', 'unknown']),
  detail: z.string().nullable(),
})

export type ReadingFailure = z.infer<typeof failureSchema>

const progressSchema = z.object({
  /** Identifies the run of the app that did the reading. */
  run: z.string(),
  /** The number of events found so far. */
  count: z.number().nullable(),
  saving: z.object({ done: z.number(), total: z.number() }).nullable(),
})

export type ReadingProgress = z.infer<typeof progressSchema>

const textsByLink = z.record(z.string(), z.string())
const fieldsSchema = z.custom<Partial<SyncedFields>>(isRecord)
const fieldsByLink = z.record(z.string(), fieldsSchema)
const appliedEditSchema = z.object({
  linkId: z.string(),
  edit: seriesEditSchema,
  before: fieldsSchema,
  after: fieldsSchema,
})

const FACTS = {
  /**
   * Set until a reading begins that sends the person's latest changes to the phone (`readPhoneCalendarLater`). Set again
   * if that reading is called off, for example because the person signs out.
   */
  unsent: { name: PHONE_READING_FACTS.unsent, schema: z.literal(true) },
  startedAt: { name: PHONE_READING_FACTS.startedAt, schema: z.string() },
  finishedAt: { name: PHONE_READING_FACTS.finishedAt, schema: z.string() },
  progress: { name: PHONE_READING_FACTS.progress, schema: progressSchema },
  failure: { name: PHONE_READING_FACTS.failure, schema: failureSchema },
  /** Half-years that are being read for the first time, until all their events are saved. */
  unwritten: { name: PHONE_READING_FACTS.unwritten, schema: z.array(z.string()) },
  /** For each link whose copy is missing from the phone, the time this was first noticed. */
  missing: { name: PHONE_READING_FACTS.missing, schema: textsByLink },
  /**
   * The fields that were about to be sent to the phone, by link. After an interruption, the next reading checks which
   * of them have arrived.
   */
  sending: { name: PHONE_READING_FACTS.sending, schema: fieldsByLink },
  /** The last edit of a whole series, with the series' fields on the phone before and after it. */
  lastSeriesEdit: { name: PHONE_READING_FACTS.lastSeriesEdit, schema: appliedEditSchema },
  periodsRead: { name: PHONE_READING_FACTS.periodsRead, schema: z.array(z.string()) },
} as const

type Facts = { [Name in keyof typeof FACTS]: z.infer<(typeof FACTS)[Name]['schema']> }

export type ReadingFacts = Partial<Facts>

export function readingFactsOf(stored: ReadonlyMap<string, string>): ReadingFacts {
  const facts = Object.entries(FACTS).flatMap(([fact, { name, schema }]) => {
    const { data } = schema.safeParse(parsedJson(stored.get(name)))
    return data === undefined ? [] : [[fact, data]]
  })
  return Object.fromEntries(facts)
}

export const READING_FACT_NAMES: string[] = Object.values(FACTS).map(({ name }) => name)

export async function readReadingFacts(db: LibraryReader): Promise<ReadingFacts> {
  return readingFactsOf(await readLibraryFacts(db, READING_FACT_NAMES))
}

/** Null deletes a fact. */
export type NewFacts = { [Name in keyof Facts]?: Facts[Name] | null }

export function writeReadingFacts(db: LibraryDatabase, facts: NewFacts): Promise<void> {
  return db.writeTransaction((tx) => writeReadingFactsIn(tx, facts))
}

export async function writeReadingFactsIn(tx: LibraryTransaction, facts: NewFacts): Promise<void> {
  for (const [fact, value] of Object.entries(facts)) {
    const { name } = FACTS[fact as keyof Facts]
    await writeLibraryFact(tx, name, value === null ? null : JSON.stringify(value))
  }
}

export type ReadingState = {
  isReading: boolean
  count: number | null
  saving: { done: number; total: number } | null
  finishedAt: string | null
  failure: ReadingFailure | null
}

/** Distinguishes the current reading from one that ended when the app was killed. */
export const THIS_RUN: string = newId()

/**
 * True until a reading has succeeded or failed. Also true while a reading is running, and if the app was closed during
 * one, or before one could send the person's changes.
 */
export function needsReading({ finishedAt, failure, progress, unsent }: ReadingFacts): boolean {
  const isFirst = finishedAt === undefined && failure === undefined
  return isFirst || progress !== undefined || unsent !== undefined
}

export function readingStateOf({ progress, ...facts }: ReadingFacts, run = THIS_RUN): ReadingState {
  const { finishedAt = null, failure = null }: Partial<ReadingState> = facts
  const isReading = progress?.run === run
  if (isReading) {
    const { count, saving } = progress
    return { isReading, count, saving, finishedAt, failure }
  }
  const cutOff = { at: '', reason: 'unknown', detail: INTERRUPTED } as const
  const ended = { isReading, count: null, saving: null, finishedAt }
  return { ...ended, failure: progress ? cutOff : failure }
}

const INTERRUPTED = 'interrupted'
