import { z } from 'zod'
import { idSchema } from '../../ids/recordId'
import { connectionSettingsSchema } from '../calendarConnection'
import { timestampSchema } from '../timestamp'

/** The fields of a connection that changed. The server merges `settings` key by key. */
export const connectionPatchSchema = z
  .object({
    provider: z.string(),
    kind: z.string(),
    accountLabel: z.string().nullable(),
    readerDevice: z.string().nullable(),
    status: z.enum(['active', 'error', 'disconnected']),
    statusDetail: z.string().nullable(),
    settings: connectionSettingsSchema.partial(),
    lastSyncedAt: timestampSchema.nullable(),
  })
  .partial()

/** The fields of the tie between a thing here and its counterpart at a provider. */
export const syncedRecordPatchSchema = z
  .object({
    connectionId: idSchema,
    localTable: z.string(),
    localId: z.string(),
    externalId: z.string(),
    externalParentId: z.string().nullable(),
    externalVersion: z.string().nullable(),
    seriesId: z.string().nullable(),
    origin: z.enum(['fendles', 'provider']),
    readOnly: z.boolean(),
    /** Merged key by key; null takes a key out. */
    syncedFields: z.record(z.string(), z.unknown()),
    fendlesDelete: z.enum(['keep_there', 'delete_there']).nullable(),
    lastPulledAt: timestampSchema.nullable(),
    lastPushedAt: timestampSchema.nullable(),
    /** The change of the event that must have reached the server first. */
    requiresEntityOpId: idSchema,
  })
  .partial()

export const syncedRecordDeletePayloadSchema = syncedRecordPatchSchema.pick({ localId: true })
