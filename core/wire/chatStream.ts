import { z } from 'zod'
import { idSchema } from '../ids/recordId'
import { librarianActSchema } from './librarian'
import { foundFileSchema } from './search'

/** The first status is "started"; any other status ends the step. */
const step = { name: z.string(), status: z.string() }

export const chatCitationSchema = z.looseObject({
  itemId: z.string(),
  snippet: z.string(),
  /** The note's file that the snippet is from. */
  file: foundFileSchema.optional(),
})
export const chatWebSourceSchema = z.looseObject({ url: z.string(), title: z.string() })

export type ChatCitation = z.infer<typeof chatCitationSchema>
export type ChatWebSource = z.infer<typeof chatWebSourceSchema>

export const chatStreamEventSchema = z.discriminatedUnion('type', [
  z.object({
    type: z.literal('turn_start'),
    turnId: z.string(),
    messageId: z.string(),
    /** The question was sent before. The stream repeats its answer from the start. */
    resumed: z.boolean(),
  }),
  z.object({ type: z.literal('heartbeat') }),
  z.object({ type: z.literal('delta'), text: z.string() }),
  z.object({ type: z.literal('thinking'), text: z.string() }),
  z.object({ type: z.literal('citations'), citations: z.array(chatCitationSchema) }),
  z.object({ type: z.literal('web_sources'), sources: z.array(chatWebSourceSchema) }),
  z.object({ type: z.literal('tool_call'), ...step }),
  z.object({ type: z.literal('phase'), ...step }),
  z.object({
    type: z.literal('action_applied'),
    action: librarianActSchema,
    undoToken: z.string(),
    changeSetId: idSchema.optional(),
  }),
  z.object({
    type: z.literal('change_set_proposed'),
    changeSetId: z.string(),
    title: z.string(),
    actionCount: z.int().nonnegative(),
  }),
  z.object({ type: z.literal('done'), messageId: z.string() }),
  z.object({ type: z.literal('error'), message: z.string(), error: z.string().optional() }),
])

export type ChatStreamEvent = z.infer<typeof chatStreamEventSchema>
