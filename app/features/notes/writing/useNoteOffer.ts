import { useRead } from '@fendles/app/base/library/useRead'
import {
  type KeepOffer,
  keepOffersOf,
  keepOffersRead,
} from '@fendles/client/reads/notes/keepOffers'
import type { NamedThing } from '@fendles/client/reads/things/namedThings'
import type { NoteId } from '@fendles/core/ids/recordId'
import type { OfferBlock } from '@fendles/core/wire/keepOffers'
import type { NoteSource } from '@fendles/core/wire/noteSource'
import { useNoteSource } from '../cards/source/useNoteSource'
import { useNamedThings } from '../cards/things/useNoteThings'
import { offerSourceNoun, type SourceNoun } from './sourceNoun'

export type NoteOffer = {
  /** The newest open offer to add text to the note. */
  offer: KeepOffer | null
  /** The word for the note's source, such as "video". Null if there is no source. */
  noun: SourceNoun | null
  source: NoteSource | null
  namedThings: ReadonlyMap<string, NamedThing>
}

export function useNoteOffer(noteId: NoteId): NoteOffer {
  const { data: offers } = useRead(keepOffersRead(noteId), keepOffersOf)
  const { data: source } = useNoteSource(noteId)
  const namedThings = new Map(useNamedThings(noteId).map((thing) => [thing.id, thing]))
  // Wait until the named things have been looked up, because the offer would be added without their links otherwise.
  const isSettled = ({ namedThingId = '' }: OfferBlock) =>
    namedThings.get(namedThingId)?.status !== 'looking'
  const offer =
    offers.find(({ status, blocks }) => status === 'ready' && blocks.every(isSettled)) ?? null
  const hasSource = source !== null || offer !== null
  return {
    offer,
    noun: hasSource ? offerSourceNoun(offer?.from ?? null, source?.kind ?? null) : null,
    source,
    namedThings,
  }
}
