import { z } from 'zod'

/** How the whole library can be had as files. */
export const exportFormatSchema = z.enum(['markdown', 'json'])

export type ExportFormat = z.infer<typeof exportFormatSchema>
