import { timestampSchema } from './timestamp'

/** The timestamps of synced records. */
export const rowTimes = {
  createdAt: timestampSchema,
  updatedAt: timestampSchema,
  deletedAt: timestampSchema.nullable(),
}
