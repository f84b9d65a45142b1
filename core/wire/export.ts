import { z } from 'zod'

/** The formats in which a whole library can be exported. */
export const exportFormatSchema = z.enum(['markdown', 'json'])

export type ExportFormat = z.infer<typeof exportFormatSchema>
