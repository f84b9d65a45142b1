import { z } from 'zod'
import { idSchema } from '../../ids/recordId'
import { connections, synced_records } from '../../schema/calendarTables'
import { writableFields } from '../../schema/writableFields'

/**
 * The changed fields of a connection to an outside calendar. The server merges `settings` key by key, including the
 * calendars inside.
 */
export const connectionPatchSchema = z.object(writableFields(connections)).partial()

/**
 * The changed fields of the record that connects an event of the library with its copy in an outside calendar.
 * `syncedFields` is merged key by key; null removes a key.
 */
export const syncedRecordPatchSchema = z
  .object({
    ...writableFields(synced_records),
    /** An operation on the event that the server must have applied first. */
    requiresEntityOpId: idSchema,
  })
  .partial()

export const syncedRecordDeletePayloadSchema = syncedRecordPatchSchema.pick({ localId: true })
