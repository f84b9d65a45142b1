import { z } from 'zod'

/** "pending" withdraws a decision. */
export const suggestionStatusSchema = z.enum(['pending', 'accepted', 'dismissed'])

export type SuggestionStatus = z.infer<typeof suggestionStatusSchema>

export const suggestionDecisionOpPayloadSchema = z.object({ status: suggestionStatusSchema })

export const keepOfferStatusSchema = z.enum(['ready', 'accepted', 'dismissed'])

export const keepOfferDecisionPayloadSchema = z.object({ status: keepOfferStatusSchema })

/** Whether the person saw only the hint about an offer to add found content to a note, or the offer itself. */
export const keepOfferMarkPayloadSchema = z.object({
  mark: z.enum(['hint_shown', 'seen']),
  via: z.string().optional(),
})
