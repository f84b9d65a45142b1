import { z } from 'zod'
import { idSchema } from '../ids/recordId'
import { timestampSchema } from './timestamp'

/**
 * With this code, anyone can upload notes for a person, who reviews them before they are imported. It gives no other
 * access.
 */
export const pairingCodeSchema = z.object({
  code: z.string(),
  // Both times come from the server's clock, because a device's clock may be wrong.
  issuedAt: timestampSchema,
  expiresAt: timestampSchema,
})

export type PairingCode = z.infer<typeof pairingCodeSchema>

const count = z.number().int().min(0)

/** Notes that were uploaded together. */
export const importBatchSchema = z.object({
  id: idSchema,
  /**
   * "parsing" while notes arrive, "staged" while they wait for the person, "committing" while they are being
   * imported.
   */
  status: z.enum(['parsing', 'staged', 'committing', 'completed', 'failed']),
  createdAt: timestampSchema,
  counts: z.object({
    /** How many notes would be imported. */
    staged: count,
    duplicates: count,
    imported: count,
    skippedEmpty: count.optional(),
  }),
})

export type ImportBatch = z.infer<typeof importBatchSchema>

/** Null if there are no batches. */
export const latestImportResponseSchema = importBatchSchema.nullable()

/** Batches that wait for review or are being imported, newest first. */
export const openImportsResponseSchema = z.array(importBatchSchema)

export const importBatchResponseSchema = z.object({
  batch: importBatchSchema,
  /** The folders by full path, with "/" between levels. Notes without a folder are under "". */
  folders: z.array(z.object({ name: z.string(), count })),
  preview: z.array(
    z.object({ id: idSchema, title: z.string().nullable().optional(), excerpt: z.string() }),
  ),
})

export type ImportBatchResponse = z.infer<typeof importBatchResponseSchema>

/** Whether to turn folders into fendles. */
export const commitImportRequestSchema = z.object({ folderCategories: z.boolean() })

export type CommitImportRequest = z.infer<typeof commitImportRequestSchema>

/** An upload contains the pairing code first, then these notes. */
export const uploadedNoteSchema = z.object({
  /** As Markdown, or as plain text if `isPlainText` is true. */
  text: z.string(),
  isPlainText: z.boolean().optional(),
  title: z.string().nullable().optional(),
  /** The full path, with "/" between levels. */
  folder: z.string().nullable().optional(),
  createdAt: timestampSchema.nullable().optional(),
  changedAt: timestampSchema.nullable().optional(),
})

export type UploadedNote = z.infer<typeof uploadedNoteSchema>
