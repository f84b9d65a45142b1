import { z } from 'zod'

/** How far the filing of a note is. */
export const classificationStatusSchema = z.enum([
  'pending',
  'processing',
  'classified',
  'needs_review',
  'corrected',
  'failed',
])

/** The step that the server's work on a new note has reached. */
export const processingStepSchema = z.enum([
  'transcribing',
  'enriching',
  'understanding',
  'filed',
  'done',
  'failed',
])
