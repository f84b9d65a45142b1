import { z } from 'zod'

/** The progress of filing a note. */
export const classificationStatusSchema = z.enum([
  'pending',
  'processing',
  'classified',
  'needs_review',
  'corrected',
  'failed',
])

export const processingStepSchema = z.enum([
  'transcribing',
  'enriching',
  'understanding',
  'filed',
  'done',
  'failed',
])
