import { z } from 'zod'
import { idSchema } from '../ids/recordId'
import { connectionSettingsSchema } from '../wire/calendarConnection'
import { c } from './column'
import { defineTable } from './defineTable'
import { fromServer } from './fromServer'
import { rowTimes } from './rowTimes'

/** Connections to calendars outside the library. Only the device in `reader_device` imports their events. */
export const connections = defineTable(
  'connections',
  {
    id: c.text().primaryKey(),
    kind: c.text().notNull().writable(),
    provider: c.text().notNull().writable(),
    account_label: c.text().writable(),
    reader_device: c.text().writable(),
    status: c
      .text()
      .notNull()
      .default('active')
      .writableAs(z.enum(['active', 'error', 'disconnected'])),
    status_detail: c.text().writable(),
    settings: c.json().writableAs(connectionSettingsSchema.partial()),
    last_synced_at: c.time().writable(),
    /** The format version of the links between events and their copies. */
    copy_shape: c.integer(),
    ...rowTimes,
  },
  { sync: fromServer('connections') },
)

/** Rows of the library that have a counterpart in an outside calendar. */
export const synced_records = defineTable(
  'synced_records',
  {
    id: c.text().primaryKey(),
    connection_id: c.text().notNull().writableAs(idSchema),
    local_table: c.text().notNull().writable(),
    local_id: c.text().notNull().writable(),
    external_id: c.text().writableAs(z.string()),
    external_parent_id: c.text().writable(),
    external_version: c.text().writable(),
    series_id: c.text().writable(),
    origin: c.text().writableAs(z.enum(['fendles', 'provider'])),
    read_only: c.boolean().notNull().default(false).writable(),
    synced_fields: c.json().writableAs(z.record(z.string(), z.unknown())),
    fendles_delete: c.text().writableAs(z.enum(['keep_there', 'delete_there']).nullable()),
    last_pulled_at: c.time().writable(),
    last_pushed_at: c.time().writable(),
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
