import { z } from 'zod'
import {
  AI_REQUEST_MAX_LENGTH,
  NOTE_CONTENT_MAX_LENGTH,
  NOTE_PUSH_CONTENT_MAX_LENGTH,
} from '../limits/limits'
import { timestampSchema } from './timestamp'

const aiPatchActionSchema = z.enum(['proofread', 'rewrite', 'list'])
const aiReplaceActionSchema = z.enum(['summary', 'key_points'])
const aiItemsActionSchema = z.enum(['todos'])

/** What the writing tools can do with a note. */
const aiTransformActionSchema = z.enum([
  ...aiPatchActionSchema.options,
  ...aiReplaceActionSchema.options,
  ...aiItemsActionSchema.options,
])

export type AiTransformAction = z.infer<typeof aiTransformActionSchema>

export function isAiPatchAction(
  action: AiTransformAction,
): action is z.infer<typeof aiPatchActionSchema> {
  return aiPatchActionSchema.safeParse(action).success
}

export function isAiItemsAction(
  action: AiTransformAction,
): action is z.infer<typeof aiItemsActionSchema> {
  return aiItemsActionSchema.safeParse(action).success
}

/**
 * Allows texts that are too long for a model. The server answers them with "truncated", so that the app can say what
 * went wrong.
 */
const noteText = z.string().max(NOTE_PUSH_CONTENT_MAX_LENGTH)

/** Without a selection, the request is about the whole note. */
export const aiTransformRequestSchema = z.object({
  action: aiTransformActionSchema,
  selection: noteText.min(1).optional(),
  selectionStart: z.int().min(0).max(NOTE_PUSH_CONTENT_MAX_LENGTH).optional(),
  instruction: z.string().trim().min(1).max(AI_REQUEST_MAX_LENGTH).optional(),
})

export type AiTransformRequest = z.infer<typeof aiTransformRequestSchema>

/** A request about text that isn't in a saved note yet, so it contains the text itself. */
export const aiTransformTextRequestSchema = aiTransformRequestSchema.extend({ content: noteText })

export type AiTransformTextRequest = z.infer<typeof aiTransformTextRequestSchema>

const aiPatchOpSchema = z.object({ old_str: z.string().min(1), new_str: z.string() })

export type AiPatchOp = z.infer<typeof aiPatchOpSchema>

export const aiTransformResponseSchema = z.discriminatedUnion('mode', [
  z.object({
    mode: z.literal('patch'),
    action: aiPatchActionSchema,
    ops: z.array(aiPatchOpSchema),
    baseContent: z.string(),
    generatedAt: timestampSchema,
  }),
  z.object({
    mode: z.literal('replace'),
    action: aiReplaceActionSchema,
    result: z.string(),
    generatedAt: timestampSchema,
  }),
  z.object({
    mode: z.literal('items'),
    action: aiItemsActionSchema,
    items: z.array(z.string().min(1)),
    generatedAt: timestampSchema,
  }),
  /** The text was too long for a model, or the answer was cut off. There is nothing to apply. */
  z.object({
    mode: z.literal('truncated'),
    action: aiTransformActionSchema,
    generatedAt: timestampSchema,
  }),
])

export type AiTransformResponse = z.infer<typeof aiTransformResponseSchema>

export const tidySpeechRequestSchema = z.object({ text: z.string().max(NOTE_CONTENT_MAX_LENGTH) })
export const tidySpeechResponseSchema = z.object({ text: z.string() })
