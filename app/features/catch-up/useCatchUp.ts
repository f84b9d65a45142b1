import { buildFendleIndex } from '@fendles/core/fendles/fendlePaths'
import { useQueries } from '@tanstack/react-query'
import { useState, useSyncExternalStore } from 'react'
import { useClient } from '../../base/library/useClient'
import { useFendleTree } from '../../parts/fendles/fendleReads'
import { changeSetQuery } from '../../parts/librarian/change-sets/changeSetReads'
import { useSuggestionsWaiting } from '../../parts/librarian/suggestions/useSuggestionsWaiting'
import type { WaitingSources } from '../../parts/librarian/suggestions/waitingSources'
import { decisionPorts } from './carryOutDecisions'
import { cardOfDelete, cardOfFendle, cardOfMerge, cardsOfChangeSet } from './catchUpCards'
import { createDecisions } from './createDecisions'

/** All cards, and what the person has decided since the screen opened. */
export function useCatchUp() {
  const client = useClient()
  const waiting = useSuggestionsWaiting()
  const { data: tree } = useFendleTree()
  const sets = useQueries({
    queries: waiting.changeSets.map(({ id }) => changeSetQuery(client, id)),
  })
  const [decisions] = useState(() => createDecisions(decisionPorts()))
  const decided = useSyncExternalStore(decisions.subscribe, decisions.get)

  const fendles = buildFendleIndex([...tree.byId.values()])
  const cards = [
    ...sets.flatMap(({ data }) => (data ? cardsOfChangeSet(data) : [])),
    ...waiting.fendles.map((suggested) => cardOfFendle(suggested, fendles)),
    ...waiting.merges.map(cardOfMerge),
    ...waiting.deletes.map(cardOfDelete),
  ]
  const unread = waiting.changeSets.filter((_, at) => !sets[at]?.data && sets[at]?.isError)
  const isReading = sets.some(({ isPending }) => isPending)
  const sources: WaitingSources = {
    ...waiting.sources,
    changeSets: isReading ? 'pending' : waiting.sources.changeSets,
    unreadChanges: unread.reduce((sum, { openActionCount }) => sum + (openActionCount ?? 0), 0),
  }
  return {
    open: cards.filter(({ id, act }) => act.status === 'proposed' && !decided.has(id)),
    /** Done before the screen opened: by the last night, or by the person. */
    past: cards.filter(({ id, act }) => isPast(act.status) && !decided.has(id)),
    decided: [...decided.values()],
    plans: waiting.plans,
    sources,
    decisions,
    retry: waiting.retry,
  }
}

const isPast = (status: string) => status === 'applied' || status === 'undone'
