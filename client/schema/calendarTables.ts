import { c } from './column'
import { defineTable } from './defineTable'
import { fromServer } from './fromServer'
import { rowTimes } from './rowTimes'

/** Links to outside calendars. One device, the reader, reads each of them into the library. */
export const connections = defineTable(
  'connections',
  {
    id: c.text().primaryKey(),
    kind: c.text().notNull(),
    provider: c.text().notNull(),
    account_label: c.text(),
    reader_device: c.text(),
    status: c.text().notNull().default('active'),
    status_detail: c.text(),
    settings: c.json(),
    last_synced_at: c.time(),
    copy_shape: c.integer(),
    ...rowTimes,
  },
  { sync: fromServer('connections') },
)

/** Library rows that have a counterpart in an outside calendar. */
export const synced_records = defineTable(
  'synced_records',
  {
    id: c.text().primaryKey(),
    connection_id: c.text().notNull(),
    local_table: c.text().notNull(),
    local_id: c.text().notNull(),
    external_id: c.text(),
    external_parent_id: c.text(),
    external_version: c.text(),
    series_id: c.text(),
    origin: c.text(),
    read_only: c.boolean().notNull().default(false),
    synced_fields: c.json(),
    fendles_delete: c.text(),
    last_pulled_at: c.time(),
    last_pushed_at: c.time(),
    ...rowTimes,
  },
  {
    indexes: [
      { name: 'synced_records_local_idx', columns: ['local_id'] },
      { name: 'synced_records_external_idx', columns: ['connection_id', 'external_id'] },
    ],
    sync: fromServer('synced_records'),
  },
)
