import { fendleIdSchema } from '@fendles/core/ids/recordId'
import { z } from 'zod'
import { unfinishedLine } from './unfinishedLine'

const unfinishedTaskSchema = z.object({
  /** Always one line. */
  text: z.string(),
  /** Words that would be a date, had the person not taken it off. */
  dropped: z.array(z.string()).readonly(),
  /** The person wants no day but what the words say. */
  hasNoStart: z.boolean(),
  /** The one whose tasks showed when it was begun. Null: it goes on none, wherever it is finished. */
  fendleId: fendleIdSchema.nullable().optional(),
})

export type UnfinishedTask = z.infer<typeof unfinishedTaskSchema>

export const unfinishedTask = unfinishedLine('task', unfinishedTaskSchema)
