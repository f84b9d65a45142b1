import { fendleIdSchema } from '@fendles/core/ids/recordId'
import { z } from 'zod'
import { lineFields, unfinishedLineStore } from './unfinishedLineStore'

const unfinishedTaskSchema = z.object({
  ...lineFields,
  /** The person removed the due date, so the default one no longer applies. */
  hasNoStart: z.boolean(),
  /**
   * The fendle that was open when the person started typing. Null if none was open or the person removed it. A fendle
   * that is opened later isn't used.
   */
  fendleId: fendleIdSchema.nullable().optional(),
  /** The repeat that the person chose, or null if they removed it. Undefined to use the one in the text. */
  repeat: z.string().nullable().optional(),
})

/** A task that the person has typed but not added yet. */
export type UnfinishedTask = z.infer<typeof unfinishedTaskSchema>

export const unfinishedTaskStore = unfinishedLineStore('task', unfinishedTaskSchema)
