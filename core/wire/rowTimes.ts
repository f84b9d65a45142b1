import { timestampSchema } from './timestamp'

export const rowTimes = {
  createdAt: timestampSchema,
  updatedAt: timestampSchema,
  deletedAt: timestampSchema.nullable(),
}
