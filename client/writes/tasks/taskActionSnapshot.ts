import { idFrom, type NoteId, type ThingId } from '@fendles/core/ids/recordId'
import type { StateChange } from '@fendles/core/tasks/tickPlan'
import type { TaskActionPayload } from '@fendles/core/wire/payloads/taskAction'
import { z } from 'zod'
import { readLibraryFact, writeLibraryFact } from '../../database/libraryFactTable'
import type { LibraryReader, LibraryTransaction } from '../../database/port'

const text = z.string().nullable()

const stateSchema = z.object({ state: text, stateAt: text, stateChangeId: text })

const snapshotSchema = z.object({
  tasks: z.array(
    z.object({
      id: z.string().transform(idFrom<ThingId>),
      before: stateSchema,
      after: stateSchema,
      /** Ticking a found or imported task makes it the person's own. */
      originChange: z
        .object({ before: z.enum(['found', 'imported']), after: z.literal('person') })
        .optional(),
    }),
  ),
  /** The notes in which the server has to tick checkboxes, with their text. */
  notes: z.array(
    z.object({ id: z.string().transform(idFrom<NoteId>), before: z.string(), after: z.string() }),
  ),
})

/** What a task action changed, stored until the server has answered. */
export type TaskActionSnapshot = z.infer<typeof snapshotSchema>

type TaskAction = Pick<TaskActionPayload, 'operations'> & {
  opId: string
  changes?: Pick<StateChange, 'id' | 'originChange'>[]
}

export const SNAPSHOT_PREFIX = 'task-action-snapshot:'

/** Call this in the transaction that queues the action. */
export async function saveTaskActionSnapshot(
  tx: LibraryTransaction,
  { opId, operations, changes = [] }: TaskAction,
): Promise<void> {
  const snapshot: TaskActionSnapshot = {
    tasks: operations.flatMap((op) => {
      if (op.entity !== 'entity') return []
      const { expectedFields, state = null, stateAt = null } = op.payload
      return {
        id: op.entityId,
        before: {
          state: expectedFields?.state ?? null,
          stateAt: expectedFields?.stateAt ?? null,
          stateChangeId: expectedFields?.stateChangeId ?? null,
        },
        after: { state, stateAt, stateChangeId: opId },
        originChange: changes.find(({ id }) => id === op.entityId)?.originChange,
      }
    }),
    notes: operations.flatMap((op) => {
      if (op.entity !== 'item') return []
      const { contentBase: before, content: after } = op.payload
      return before === undefined || after === undefined ? [] : { id: op.entityId, before, after }
    }),
  }
  // Earlier versions of the app kept snapshots with other outcomes, so queries look for this one.
  const value = JSON.stringify({ ...snapshot, outcome: 'pending' })
  await writeLibraryFact(tx, SNAPSHOT_PREFIX + opId, value)
}

export async function readTaskActionSnapshot(
  tx: LibraryReader,
  opId: string,
): Promise<TaskActionSnapshot | null> {
  const value = await readLibraryFact(tx, SNAPSHOT_PREFIX + opId)
  try {
    return snapshotSchema.parse(JSON.parse(value ?? 'null'))
  } catch {
    return null
  }
}

export function clearTaskActionSnapshot(tx: LibraryTransaction, opId: string): Promise<void> {
  return writeLibraryFact(tx, SNAPSHOT_PREFIX + opId, null)
}
