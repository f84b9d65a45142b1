import { openCatchUp } from '../../base/frame/navigation/openCatchUp'
import { PlannedShape } from '../../parts/librarian/PlannedShape'
import { useSuggestionsWaiting } from '../../parts/librarian/suggestions/useSuggestionsWaiting'
import { WaitingCard } from '../../parts/librarian/suggestions/WaitingCard'
import { waitingRow } from '../../parts/librarian/suggestions/waitingSources'
import { Unfolding } from './Unfolding'

/** Suggestions that wait for the person's decision, and the Librarian's plan for reorganizing the fendles. */
export function WhatWaits() {
  const waiting = useSuggestionsWaiting()
  return (
    <>
      <Unfolding value={waitingRow(waiting)}>
        {(row) => <WaitingCard row={row} onPress={openCatchUp} testID="what-waits" />}
      </Unfolding>
      <Unfolding value={waiting.plans[0] ?? null}>
        {(plan) => <PlannedShape plan={plan} />}
      </Unfolding>
    </>
  )
}
