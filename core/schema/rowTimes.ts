import { c } from './column'

/** Columns for soft deletion: the row stays and `deleted_at` is set. */
export const rowTimes = {
  created_at: c.time().notNull(),
  updated_at: c.time().notNull(),
  deleted_at: c.time(),
}
