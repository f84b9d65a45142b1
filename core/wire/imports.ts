import { z } from 'zod'
import { idSchema } from '../ids/recordId'
import { timestampSchema } from './timestamp'

/** Lets somebody send notes to a person who looks them over first. It opens nothing else. */
export const pairingCodeSchema = z.object({
  code: z.string(),
  /** By the server's clock, as are the times of batches: a device's own may be minutes off. */
  issuedAt: timestampSchema,
  expiresAt: timestampSchema,
})

export type PairingCode = z.infer<typeof pairingCodeSchema>

const count = z.number().int().min(0)

/** Notes that came in together. */
export const importBatchSchema = z.object({
  id: idSchema,
  /**
   * "parsing" while they arrive, "staged" while they wait for the person, "committing" while they
   * become notes of the library.
   */
  status: z.enum(['parsing', 'staged', 'committing', 'completed', 'failed']),
  /** When they began to arrive. */
  createdAt: timestampSchema,
  counts: z.object({
    /** Notes that a commit brings in. */
    staged: count,
    duplicates: count,
    imported: count,
    skippedEmpty: count.optional(),
  }),
})

export type ImportBatch = z.infer<typeof importBatchSchema>

/** The newest one. Null while nobody has sent anything. */
export const latestImportResponseSchema = importBatchSchema.nullable()

/** Those with notes that wait for the person or are on their way into the library, the newest first. */
export const openImportsResponseSchema = z.array(importBatchSchema)

export const importBatchResponseSchema = z.object({
  batch: importBatchSchema,
  /** By their whole path, with "/" between its levels. Notes without one are under "". */
  folders: z.array(z.object({ name: z.string(), count })),
  /** The first few of its notes. */
  preview: z.array(
    z.object({ id: idSchema, title: z.string().nullable().optional(), excerpt: z.string() }),
  ),
})

export type ImportBatchResponse = z.infer<typeof importBatchResponseSchema>

/** Whether folders become fendles. */
export const commitImportRequestSchema = z.object({ folderCategories: z.boolean() })

export type CommitImportRequest = z.infer<typeof commitImportRequestSchema>

/** One of the notes that an upload sends after its `code`. */
export const uploadedNoteSchema = z.object({
  /** In Markdown. */
  text: z.string(),
  title: z.string().nullable().optional(),
  /** With "/" between its levels. */
  folder: z.string().nullable().optional(),
  createdAt: timestampSchema.nullable().optional(),
  changedAt: timestampSchema.nullable().optional(),
})

export type UploadedNote = z.infer<typeof uploadedNoteSchema>
