import { isAiConsentRequired } from '@fendles/app/base/api/aiConsent'
import { api } from '@fendles/app/base/api/api'
import { showMessage } from '@fendles/app/base/frame/appMessage'
import { useIsMounted } from '@fendles/app/base/frame/useIsMounted'
import { network } from '@fendles/app/base/platform/network'
import type { NoteId } from '@fendles/core/ids/recordId'
import { aiOff } from '@fendles/core/wording/aiOff'
import { failure } from '@fendles/core/wording/failure'
import { useEffect, useState } from 'react'

type Outcome = { kind: 'receipt' | 'failure'; text: string; isAiOff?: boolean }

/** How long to wait for the result to arrive through sync. It usually arrives immediately. */
const PULL_TIMEOUT_MS = 8000

/** Asks the server to find text in a note's source, and waits until the app offers to add it. */
export function useSourceExtraction(noteId: NoteId, shownOfferId: string | null) {
  const [isAsking, setAsking] = useState(false)
  const [awaitedOfferId, setAwaitedOfferId] = useState<string | null>(null)
  const [outcome, setOutcome] = useState<Outcome | null>(null)
  if (awaitedOfferId !== null && awaitedOfferId === shownOfferId) setAwaitedOfferId(null)
  const isWaiting = awaitedOfferId !== null
  const isShown = useIsMounted()
  useEffect(() => {
    if (!isWaiting) return
    const timer = setTimeout(() => {
      setAwaitedOfferId(null)
      setOutcome({ kind: 'receipt', text: FOUND_NOT_HERE_YET })
    }, PULL_TIMEOUT_MS)
    return () => clearTimeout(timer)
  }, [isWaiting])

  function showOutcome(result: Outcome): void {
    if (isShown.current) setOutcome(result)
    else showMessage(result)
  }

  async function pull(request: string): Promise<boolean> {
    setAsking(true)
    setOutcome(null)
    const answer = await api.askKeepOffer(noteId, request).catch((error) => {
      showOutcome(failureOf(error))
      return null
    })
    setAsking(false)
    if (!answer) return false
    const { offer, message } = answer
    setAwaitedOfferId(offer?.id ?? null)
    if (!offer) showOutcome({ kind: 'receipt', text: message ?? 'Nothing like that in it' })
    return offer !== null
  }
  return { isBusy: isAsking || isWaiting, outcome, pull }
}

const FOUND_NOT_HERE_YET = 'Found it. It shows on this note once your phone catches up.'

function failureOf(error: unknown): Outcome {
  if (isAiConsentRequired(error)) {
    return { kind: 'failure', text: aiOff.needs('Pulling from the source'), isAiOff: true }
  }
  const detail = network.isOnline() ? undefined : 'no connection'
  return { kind: 'failure', text: failure({ verb: 'ask', object: 'for that', detail }) }
}
