import { z } from 'zod'
import { idSchema } from '../../ids/recordId'
import { connections, synced_records } from '../../schema/calendarTables'
import { writableFields } from '../../schema/writableFields'

/** `settings` only needs the settings and calendars that changed. The server keeps the others. */
export const connectionPatchSchema = z.object(writableFields(connections)).partial()

/**
 * A synced record connects an event with its copy in an outside calendar. `syncedFields` is merged key by key; null
 * removes a key.
 */
export const syncedRecordPatchSchema = z
  .object({
    ...writableFields(synced_records),
    /** An operation on the event that the server must have applied first. */
    requiresEntityOpId: idSchema,
  })
  .partial()

export const syncedRecordDeletePayloadSchema = syncedRecordPatchSchema.pick({ localId: true })
