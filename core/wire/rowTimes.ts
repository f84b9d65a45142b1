import { timestampSchema } from './timestamp'

/** The times that every synced record carries. */
export const rowTimes = {
  createdAt: timestampSchema,
  updatedAt: timestampSchema,
  deletedAt: timestampSchema.nullable(),
}
