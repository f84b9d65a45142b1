import type { SyncedFields } from '@fendles/core/events/phone-calendar/calendarFields'
import { newId } from '@fendles/core/ids/recordId'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { z } from 'zod'
import { readDeviceStates, removeClientState, writeClientState } from '../database/clientState'
import type { LibraryDatabase, LibraryReader, LibraryTransaction } from '../database/port'
import { MONTHS_READ_FACT, PHONE_READING_FACTS } from '../writes/events/phoneCalendarFacts'

// What the reading phone notes of its readings, each fact as JSON.

const failureSchema = z.object({
  at: z.string(),
  reason: z.enum(['permission', 'store', 'guarded', 'write', 'unknown']),
  detail: z.string().nullable(),
})

export type ReadingFailure = z.infer<typeof failureSchema>

const progressSchema = z.object({
  /** Of which run of the app it is. */
  run: z.string(),
  /** How many events were found so far. */
  count: z.number().nullable(),
  saving: z.object({ done: z.number(), total: z.number() }).nullable(),
})

export type ReadingProgress = z.infer<typeof progressSchema>

const textsByLink = z.record(z.string(), z.string())
const fieldsByLink = z.record(z.string(), z.record(z.string(), z.unknown()))

const FACTS = {
  startedAt: { name: PHONE_READING_FACTS.lastStartedAt, schema: z.string() },
  finishedAt: { name: PHONE_READING_FACTS.lastFinishedAt, schema: z.string() },
  progress: { name: PHONE_READING_FACTS.progress, schema: progressSchema },
  failure: { name: PHONE_READING_FACTS.lastFailure, schema: failureSchema },
  /** Half-years whose events were found for the first time and are not all written yet. */
  unwritten: { name: PHONE_READING_FACTS.unwritten, schema: z.array(z.string()) },
  /** Links whose phone event is gone, with the instant at which it was first missed. */
  missing: { name: PHONE_READING_FACTS.heldRemovals, schema: textsByLink },
  /** What was about to be sent to the phone, by link. Whether it arrived, the phone's event tells. */
  sending: { name: PHONE_READING_FACTS.pendingSent, schema: fieldsByLink },
  periodsRead: { name: MONTHS_READ_FACT, schema: z.array(z.string()) },
} as const

type Facts = { [Name in keyof typeof FACTS]: z.infer<(typeof FACTS)[Name]['schema']> }

export type ReadingFacts = Partial<Facts> & { sending?: Record<string, Partial<SyncedFields>> }

/** A fact that can't be read counts as not noted. */
export function readingFactsOf(states: ReadonlyMap<string, string>): ReadingFacts {
  const facts = Object.entries(FACTS).flatMap(([fact, { name, schema }]) => {
    const { data } = schema.safeParse(parsedJson(states.get(name)))
    return data === undefined ? [] : [[fact, data]]
  })
  return Object.fromEntries(facts)
}

export const READING_FACT_NAMES: string[] = Object.values(FACTS).map(({ name }) => name)

export async function readReadingFacts(db: LibraryReader): Promise<ReadingFacts> {
  return readingFactsOf(await readDeviceStates(db, READING_FACT_NAMES))
}

/** Null forgets a fact. */
type NewFacts = { [Name in keyof Facts]?: Facts[Name] | null }

export function noteReading(db: LibraryDatabase, facts: NewFacts): Promise<void> {
  return db.writeTransaction((tx) => noteReadingIn(tx, facts))
}

export async function noteReadingIn(tx: LibraryTransaction, facts: NewFacts): Promise<void> {
  for (const [fact, value] of Object.entries(facts)) {
    const { name } = FACTS[fact as keyof Facts]
    if (value === null) await removeClientState(tx, name)
    else await writeClientState(tx, name, JSON.stringify(value))
  }
}

export type ReadingState = {
  isReading: boolean
  count: number | null
  saving: { done: number; total: number } | null
  finishedAt: string | null
  failure: ReadingFailure | null
}

/** Tells a reading that goes on from one that ended with the app. */
export const THIS_RUN: string = newId()

/**
 * Where none goes on: whether no reading has come to its end since the calendar was connected, or the
 * last one was cut off.
 */
export function needsReading({ finishedAt, failure, progress }: ReadingFacts): boolean {
  return progress !== undefined || (finishedAt === undefined && failure === undefined)
}

/** How the last reading went, or how far the present one is. */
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
