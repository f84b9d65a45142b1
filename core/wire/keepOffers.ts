import { z } from 'zod'
import { idSchema } from '../ids/recordId'
import { AI_REQUEST_MAX_LENGTH } from '../limits/limits'

/** One block of text that the server offers to add to a note. */
export const offerBlockSchema = z.object({
  /** Unknown types from a newer server are treated as paragraphs. */
  type: z.enum(['heading', 'list_item', 'todo', 'quote', 'paragraph']).catch('paragraph'),
  text: z.string(),
  ordered: z.boolean().optional().catch(undefined),
  namedThingId: idSchema.optional().catch(undefined),
  /** When these words are spoken in the note's source. */
  startSec: z.number().nonnegative().optional().catch(undefined),
})

export type OfferBlock = z.infer<typeof offerBlockSchema>

export const offerBlocksSchema = z.array(offerBlockSchema)

export const offerSourceSchema = z.enum(['video', 'image', 'post', 'page', 'recording'])

/** Asks for specific content from a note's source, in the person's words: "just the speakers". */
export const askKeepOfferRequestSchema = z.object({
  description: z.string().trim().min(1).max(AI_REQUEST_MAX_LENGTH),
})

export const askKeepOfferResponseSchema = z.object({
  /** Null if nothing was found. The offer's text arrives through sync. */
  offer: z.object({ id: idSchema }).nullable(),
  /** If the source couldn't be searched, a sentence that tells the person why. Otherwise null. */
  message: z.string().nullable(),
})

export type AskKeepOfferResponse = z.infer<typeof askKeepOfferResponseSchema>
