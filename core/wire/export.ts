import { z } from 'zod'

export const exportFormatSchema = z.enum(['markdown', 'json'])

export type ExportFormat = z.infer<typeof exportFormatSchema>
