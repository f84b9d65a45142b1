import { z } from 'zod'

const taskOriginSchema = z.enum(['person', 'found', 'imported'])

/** Who made a task: the person, AI that found it in a note, or an import. */
export type TaskOrigin = z.infer<typeof taskOriginSchema>

type UnclaimedOrigin = Exclude<TaskOrigin, 'person'>

/** A stored origin that this build doesn't know reads as null. */
export function readTaskOrigin(stored: unknown): TaskOrigin | null {
  return taskOriginSchema.safeParse(stored).data ?? null
}

/**
 * The fields that every write by a person adds: the first one makes a found or
 * imported task their own.
 */
export function personsFirstWrite(origin: TaskOrigin | null): { origin?: 'person' } {
  return originTakenOffByFirstWrite(origin) ? { origin: 'person' } : {}
}

export function originTakenOffByFirstWrite(origin: TaskOrigin | null): UnclaimedOrigin | null {
  return origin === 'found' || origin === 'imported' ? origin : null
}

/** An import's task stays off the lists until the person claims it or one of its lines. */
export function isOffTheLists(
  origin: TaskOrigin | null,
  lineOrigins: readonly (TaskOrigin | null)[] = [],
): boolean {
  return origin === 'imported' && lineOrigins.every((line) => line === 'imported')
}
