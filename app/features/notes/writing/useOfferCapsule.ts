import { useClient } from '@fendles/app/base/library/useClient'
import type { NoteId } from '@fendles/core/ids/recordId'
import { useEffect, useReducer } from 'react'
import { capsuleStep, initialCapsuleState, nextCapsuleWake } from './capsuleStep'
import { markOffer } from './offerActions'
import { offerLine } from './sourceNoun'
import { useNoteOffer } from './useNoteOffer'

type Busy = {
  /** The sheet that contains the offer is open. */
  isSheetOpen: boolean
  /** The note's page shows that work is in progress. */
  isWorking: boolean
}

/**
 * A capsule is a short message, such as "Found in the video", that offers text to add to the note.
 * When the capsule disappears, a dot remains until the person has seen the offer.
 */
export function useOfferCapsule(noteId: NoteId, { isSheetOpen, isWorking }: Busy) {
  const client = useClient()
  const { offer, noun } = useNoteOffer(noteId)
  const [state, step] = useReducer(capsuleStep, Date.now(), initialCapsuleState)
  const unseenId = offer && !offer.seenAt && !isSheetOpen ? offer.id : null
  const hasOffer = unseenId !== null && !offer?.hintShownAt
  const isShown = state.phase === 'shown'
  const hasDot = unseenId !== null && !isShown && state.phase !== 'waiting'

  useEffect(() => step({ type: 'offer', hasOffer, now: Date.now() }), [hasOffer])
  useEffect(() => step({ type: 'working', isWorking, now: Date.now() }), [isWorking])
  useEffect(() => {
    const wake = nextCapsuleWake(state)
    if (wake === null) return
    const timer = setTimeout(() => step({ type: 'tick', now: Date.now() }), wake - Date.now())
    return () => clearTimeout(timer)
  }, [state])
  useEffect(() => {
    if (isShown && unseenId) markOffer(client, { offerId: unseenId, mark: 'hint_shown' })
  }, [client, isShown, unseenId])

  return {
    text: isShown && noun ? offerLine(noun) : null,
    dot: hasDot ? { hasRing: state.phase === 'leaving' } : null,
    dismiss: () => step({ type: 'dismiss', now: Date.now() }),
  }
}
