import type { NoteId } from '@fendles/core/ids/recordId'
import { keep_offers } from '@fendles/core/schema/noteTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { offerBlocksSchema, offerSourceSchema } from '@fendles/core/wire/keepOffers'
import { keepOfferStatusSchema } from '@fendles/core/wire/payloads/decisionPayloads'
import { z } from 'zod'
import { decodeRow } from '../decodeRow'
import { makeRead, type Read } from '../makeRead'

type KeepOfferRow = StoredRow<typeof keep_offers>

const keepOfferSchema = z.object({
  id: z.string(),
  status: keepOfferStatusSchema,
  blocks: offerBlocksSchema.catch([]),
  from: offerSourceSchema.nullable().catch(null),
  hintShownAt: z.string().nullable(),
  seenAt: z.string().nullable(),
})

/** Content that the server suggests adding to a note. */
export type KeepOffer = z.infer<typeof keepOfferSchema>

export function keepOffersRead(noteId: NoteId): Read<KeepOfferRow> {
  return makeRead(
    Sql`SELECT * FROM keep_offers WHERE item_id = ? AND deleted_at IS NULL
    ORDER BY created_at DESC, id`,
    [noteId],
  )
}

export function keepOffersOf(rows: readonly KeepOfferRow[]): KeepOffer[] {
  return rows.flatMap((row) => keepOfferSchema.safeParse(decodeRow(keep_offers, row)).data ?? [])
}
