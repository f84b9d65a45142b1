import { useLastEventFendle } from '@fendles/app/parts/events/useLastEventFendle'
import { type Fendle, useFendle } from '@fendles/app/parts/fendles/fendleReads'
import type { FendleId } from '@fendles/core/ids/recordId'
import type { EventDraft } from './eventDraft'

export type EventFendle = {
  chosen: Fendle | null
  /** The fendle to save the event on, even if it is still being read. */
  id: FendleId | undefined
  /** False while the fendle is still being read. */
  isKnown: boolean
  /** Makes this the default for the next event. */
  remember(fendleId: FendleId | null): void
}

/** The fendle of a new event: the chosen one, or the one that was last chosen for an event. */
export function useEventFendle({ fendleId }: EventDraft): EventFendle {
  const last = useLastEventFendle()
  // Undefined until the person has chosen. Null means that they chose no fendle.
  const wanted = fendleId === undefined ? last.fendleId : fendleId
  const { data: chosen, isFetched } = useFendle(wanted)
  const isKnown = wanted === null ? fendleId === null || last.loaded : chosen !== null || isFetched
  const id = isFetched ? chosen?.id : (wanted ?? undefined)
  return { chosen, id, isKnown, remember: last.remember }
}
