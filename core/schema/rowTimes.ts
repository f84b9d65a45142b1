import { c } from './column'

/** When something is deleted, its row stays and `deleted_at` is set. */
export const rowTimes = {
  created_at: c.time().notNull(),
  updated_at: c.time().notNull(),
  deleted_at: c.time(),
}
