import { z } from 'zod'

/** Undoing a decision sets the status back to "pending". */
export const suggestionStatusSchema = z.enum(['pending', 'accepted', 'dismissed'])

export type SuggestionStatus = z.infer<typeof suggestionStatusSchema>

export const suggestionDecisionOpPayloadSchema = z.object({ status: suggestionStatusSchema })

export const keepOfferStatusSchema = z.enum(['ready', 'accepted', 'dismissed'])

export const keepOfferDecisionPayloadSchema = z.object({ status: keepOfferStatusSchema })

/** The person has seen an offer to add text to a note ("seen"), or only the hint that there is one ("hint_shown"). */
export const keepOfferMarkPayloadSchema = z.object({
  mark: z.enum(['hint_shown', 'seen']),
  via: z.string().optional(),
})
