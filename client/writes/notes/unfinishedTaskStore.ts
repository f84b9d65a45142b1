import { fendleIdSchema } from '@fendles/core/ids/recordId'
import { z } from 'zod'
import { unfinishedLine } from './unfinishedLine'

const unfinishedTaskSchema = z.object({
  /** Never contains line breaks. */
  text: z.string(),
  /** Phrases that look like a date but that the person marked as ordinary text. */
  dropped: z.array(z.string()).readonly(),
  /** The person removed the default due date, so only a date in the text counts. */
  hasNoStart: z.boolean(),
  /**
   * The fendle whose tasks were shown when the person started typing. Null if there was none or the person removed it,
   * even if the task is saved while a fendle is shown.
   */
  fendleId: fendleIdSchema.nullable().optional(),
})

export type UnfinishedTask = z.infer<typeof unfinishedTaskSchema>

export const unfinishedTaskStore = unfinishedLine('task', unfinishedTaskSchema)
