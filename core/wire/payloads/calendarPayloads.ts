import { z } from 'zod'
import { idSchema } from '../../ids/recordId'
import { connections, synced_records } from '../../schema/calendarTables'
import { writableFields } from '../../schema/writableFields'

/**
 * The fields of a connection that changed. The server merges `settings` key by key, and so the
 * calendars in them.
 */
export const connectionPatchSchema = z.object(writableFields(connections)).partial()

/**
 * The fields of the tie between a thing here and its counterpart at a provider. `syncedFields` are
 * merged key by key; null takes a key out.
 */
export const syncedRecordPatchSchema = z
  .object({
    ...writableFields(synced_records),
    /** The change of the event that must have reached the server first. */
    requiresEntityOpId: idSchema,
  })
  .partial()

export const syncedRecordDeletePayloadSchema = syncedRecordPatchSchema.pick({ localId: true })
