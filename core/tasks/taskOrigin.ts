import { z } from 'zod'

const taskOriginSchema = z.enum(['person', 'found', 'imported'])

/** "person": the person created or changed it. "found": AI found it in a note. "imported": it came with an import. */
export type TaskOrigin = z.infer<typeof taskOriginSchema>

type UnclaimedOrigin = Exclude<TaskOrigin, 'person'>

/** Values from a newer build are read as null. */
export function readTaskOrigin(stored: unknown): TaskOrigin | null {
  return taskOriginSchema.safeParse(stored).data ?? null
}

/** Fields to add to a person's change. They turn a found or imported task into the person's own. */
export function claimOnFirstChange(origin: TaskOrigin | null): { origin?: 'person' } {
  return unclaimedOrigin(origin) ? { origin: 'person' } : {}
}

export function unclaimedOrigin(origin: TaskOrigin | null): UnclaimedOrigin | null {
  return origin === 'found' || origin === 'imported' ? origin : null
}

/** Imported tasks are hidden from lists until the person changes the task or one of its subtasks. */
export function isHiddenFromLists(
  origin: TaskOrigin | null,
  lineOrigins: readonly (TaskOrigin | null)[] = [],
): boolean {
  return origin === 'imported' && lineOrigins.every((line) => line === 'imported')
}
