import { parsedJson } from '@fendles/core/values/parsedJson'
import { z } from 'zod'
import { readDeviceState, removeClientState, writeClientState } from '../../database/clientState'
import type { LibraryReader } from '../../database/port'
import type { WriteContext } from '../runWrite'

// The new task that the person hasn't saved yet, beside the unfinished note.

const NAME = 'phone-new-note:task'

const unfinishedTaskSchema = z.object({
  /** Always one line. */
  text: z.string(),
  /** Words that would be a date, had the person not taken it off. */
  dropped: z.array(z.string()).readonly(),
  /** The person wants no day but what the words say. */
  hasNoStart: z.boolean(),
})

export type UnfinishedTask = z.infer<typeof unfinishedTaskSchema>

export async function readUnfinishedTask(db: LibraryReader): Promise<UnfinishedTask | null> {
  const stored = await readDeviceState(db, NAME)
  return unfinishedTaskSchema.safeParse(parsedJson(stored)).data ?? null
}

/** It has a row only while it says something. */
export async function keepUnfinishedTask(
  { tx }: WriteContext,
  task: UnfinishedTask,
): Promise<void> {
  if (task.text.trim() === '') await removeClientState(tx, NAME)
  else await writeClientState(tx, NAME, JSON.stringify(task))
}
