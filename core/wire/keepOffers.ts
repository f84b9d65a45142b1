import { z } from 'zod'
import { AI_WISH_MAX_LENGTH } from '../ids/limits'
import { idSchema } from '../ids/recordId'

/** One piece of what the server offers to write into a note. */
export const offerBlockSchema = z.object({
  /** Kinds that only a newer server knows are read as paragraphs. */
  type: z.enum(['heading', 'list_item', 'todo', 'quote', 'paragraph']).catch('paragraph'),
  text: z.string(),
  ordered: z.boolean().optional().catch(undefined),
  /** What a line of a list stands for: its link is written with it. */
  namedThingId: idSchema.optional().catch(undefined),
  /** When the quoted words are said in the note's source. */
  startSec: z.number().nonnegative().optional().catch(undefined),
})

export type OfferBlock = z.infer<typeof offerBlockSchema>

export const offerBlocksSchema = z.array(offerBlockSchema)

/** What the blocks were taken from. */
export const offerSourceSchema = z.enum(['video', 'image', 'post', 'page', 'recording'])

/** Asks for something of a note's source, in the person's words: "just the speakers". */
export const askKeepOfferRequestSchema = z.object({
  description: z.string().trim().min(1).max(AI_WISH_MAX_LENGTH),
})

export const askKeepOfferResponseSchema = z.object({
  /** What was found, which also comes with the next sync. */
  offer: z.object({ id: idSchema }).nullable(),
  /** Why nothing was found, for the person. */
  message: z.string().nullable(),
})

export type AskKeepOfferResponse = z.infer<typeof askKeepOfferResponseSchema>
