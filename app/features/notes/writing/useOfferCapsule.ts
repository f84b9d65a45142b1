import { useClient } from '@fendles/app/base/library/useClient'
import type { NoteId } from '@fendles/core/ids/recordId'
import { useEffect, useReducer } from 'react'
import { capsuleStep, initialCapsuleState, nextCapsuleWake } from './capsuleStep'
import { markOffer } from './offerActions'
import { offerLine } from './sourceNoun'
import { useNoteOffer } from './useNoteOffer'

type Busy = {
  /** The person sees the offer there. */
  isSheetOpen: boolean
  /** The page tells that something is done with the note. */
  isWorking: boolean
}

/** Tells once a visit that the note's source has something new to keep. */
export function useOfferCapsule(noteId: NoteId, { isSheetOpen, isWorking }: Busy) {
  const client = useClient()
  const { offer, noun } = useNoteOffer(noteId)
  const [state, step] = useReducer(capsuleStep, Date.now(), initialCapsuleState)
  const newId = offer && !offer.seenAt && !isSheetOpen ? offer.id : null
  const hasOffer = newId !== null && !offer?.hintShownAt
  const isShown = state.phase === 'shown'
  const hasDot = newId !== null && !isShown && state.phase !== 'waiting'

  useEffect(() => step({ type: 'offer', hasOffer, now: Date.now() }), [hasOffer])
  useEffect(() => step({ type: 'working', isWorking, now: Date.now() }), [isWorking])
  useEffect(() => {
    const wake = nextCapsuleWake(state)
    if (wake === null) return
    const timer = setTimeout(() => step({ type: 'tick', now: Date.now() }), wake - Date.now())
    return () => clearTimeout(timer)
  }, [state])
  useEffect(() => {
    if (isShown && newId) markOffer(client, { offerId: newId, mark: 'hint_shown' })
  }, [client, isShown, newId])

  return {
    /** What the capsule says while it shows. */
    text: isShown && noun ? offerLine(noun) : null,
    /** What stays behind until the person has seen the offer. */
    dot: hasDot ? { isRinging: state.phase === 'leaving' } : null,
    dismiss: () => step({ type: 'dismiss', now: Date.now() }),
  }
}
