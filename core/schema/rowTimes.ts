import { c } from './column'

/** When something is deleted, `deleted_at` is set. Its row may be removed later. */
export const rowTimes = {
  created_at: c.time().notNull(),
  updated_at: c.time().notNull(),
  deleted_at: c.time(),
}
