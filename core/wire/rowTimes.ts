import { timestampSchema } from './timestamp'

/** Timestamps that every synced record has. */
export const rowTimes = {
  createdAt: timestampSchema,
  updatedAt: timestampSchema,
  deletedAt: timestampSchema.nullable(),
}
