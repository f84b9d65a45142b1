import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { buildFendleIndex } from '@fendles/core/fendles/fendlePaths'
import { useQueries } from '@tanstack/react-query'
import { useEffect, useState, useSyncExternalStore } from 'react'
import { useClient } from '../../base/library/useClient'
import { useFendleTree } from '../../parts/fendles/fendleReads'
import { changeSetQuery } from '../../parts/librarian/change-sets/changeSetReads'
import { useSuggestionsWaiting } from '../../parts/librarian/suggestions/useSuggestionsWaiting'
import type { WaitingSources } from '../../parts/librarian/suggestions/waitingSources'
import { decisionPorts } from './carryOutDecisions'
import {
  type CatchUpCard,
  cardOfDelete,
  cardOfFendle,
  cardOfMerge,
  cardsOfChangeSet,
} from './catchUpCards'
import { createDecisions, type Decision, type Decisions } from './createDecisions'

/**
 * All cards, the decisions made since the screen was opened, and earlier decisions that are still being carried out.
 */
export function useCatchUp() {
  const client = useClient()
  const waiting = useSuggestionsWaiting()
  const { data: tree } = useFendleTree()
  const sets = useQueries({
    queries: waiting.changeSets.map(({ id }) => changeSetQuery(client, id)),
  })
  const [decisions] = useState(() => decisionsOf(client))
  useEffect(() => decisions.forgetSettled, [decisions])
  const decided = useSyncExternalStore(decisions.subscribe, decisions.get)
  const accepted = new Set(sets.flatMap(({ data }) => data?.changeSet.accepted ?? []))

  const fendles = buildFendleIndex([...tree.byId.values()])
  const cards = useOrderOfArrival([
    ...sets.flatMap(({ data }) => (data ? cardsOfChangeSet(data) : [])),
    ...waiting.fendles.map((suggested) => cardOfFendle(suggested, fendles)),
    ...waiting.merges.map((merge) => cardOfMerge(merge, fendles)),
    ...waiting.deletes.map(cardOfDelete),
  ])
  const unreadable = waiting.changeSets.filter(
    (_, index) => !sets[index]?.data && sets[index]?.isError,
  )
  const isReading = sets.some(({ isPending }) => isPending)
  const sources: WaitingSources = {
    ...waiting.sources,
    changeSets: isReading ? 'pending' : waiting.sources.changeSets,
    unreadableChanges: unreadable.reduce(
      (sum, { openActionCount }) => sum + (openActionCount ?? 0),
      0,
    ),
  }
  return {
    open: cards.filter(
      ({ id, act }) => act.status === 'proposed' && !decided.has(id) && !accepted.has(id),
    ),
    past: cards.filter(({ id, act }) => isPast(act.status) && !decided.has(id)),
    decided: [
      ...decided.values(),
      ...cards.filter(({ id }) => accepted.has(id) && !decided.has(id)).map(pendingDecision),
    ],
    plans: waiting.plans,
    sources,
    decisions,
    retry: waiting.retry,
  }
}

/** Puts new cards last, so that none takes the place of the card that the person is about to accept. */
function useOrderOfArrival(cards: readonly CatchUpCard[]): CatchUpCard[] {
  const [arrived, setArrived] = useState<ReadonlySet<string>>(new Set())
  const byId = new Map(cards.map((card) => [card.id, card]))
  const ids = new Set([...arrived, ...byId.keys()])
  if (ids.size > arrived.size) setArrived(ids)
  return [...ids].flatMap((id) => byId.get(id) ?? [])
}

/** Kept when the screen closes, so that cards whose decisions are still being sent don't reappear. */
const decisionsByAccount = new Map<LibraryClient['userId'], Decisions>()

function decisionsOf({ userId }: LibraryClient): Decisions {
  const decisions = decisionsByAccount.get(userId) ?? createDecisions(decisionPorts())
  decisionsByAccount.set(userId, decisions)
  return decisions
}

/** For an accepted card that isn't in `decisions`, for example because it was accepted on another device. */
function pendingDecision(card: CatchUpCard): Decision {
  return { card, verdict: 'accepted', batch: 0, isSending: true }
}

const isPast = (status: string) => status === 'applied' || status === 'undone'
