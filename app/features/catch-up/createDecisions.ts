import { createWatchedValue } from '@fendles/core/values/createWatchedValue'
import type { CatchUpCard, Verdict } from './catchUpCards'

export type Decision = {
  card: CatchUpCard
  verdict: Verdict
  /** Skipped together, they come back together. Those that were decided one by one share a 0. */
  batch: number
  /** Its request is still on its way, forth or back. */
  isSending: boolean
}

/** Why cards couldn't be decided, by their ids, in words for the person. */
export type Refusals = ReadonlyMap<string, string>

type Carry = (cards: readonly CatchUpCard[]) => Promise<Refusals>

export type DecisionPorts = {
  /** Carries out what was decided. */
  carryOut: Record<Verdict, Carry>
  takeBack: Record<Verdict, Carry>
  tell(refused: { verdict: Verdict; isUndo: boolean; refusals: Refusals; asked: number }): void
}

export type Decisions = ReturnType<typeof createDecisions>

/**
 * Holds what the person decides about the cards. Each decision counts at once, before the server has confirmed it.
 * If it fails it's withdrawn, and its card is back.
 */
export function createDecisions({ carryOut, takeBack, tell }: DecisionPorts) {
  const decisions = createWatchedValue<ReadonlyMap<string, Decision>>(new Map())
  let batches = 0

  function change(edit: (next: Map<string, Decision>) => void): void {
    const next = new Map(decisions.get())
    edit(next)
    decisions.set(next)
  }

  async function decide(verdict: Verdict, cards: readonly CatchUpCard[]): Promise<void> {
    // Swipe and button, or a card and its list, may both mean the same one.
    const open = cards.filter(({ id }) => !decisions.get().has(id))
    if (open.length === 0) return
    const batch = open.length > 1 ? ++batches : 0
    change((next) => {
      for (const card of open) next.set(card.id, { card, verdict, batch, isSending: true })
    })
    const refusals = await carryOut[verdict](open)
    change((next) => {
      for (const card of open) {
        if (refusals.has(card.id)) next.delete(card.id)
        else next.set(card.id, { card, verdict, batch, isSending: false })
      }
    })
    if (refusals.size > 0) tell({ verdict, isUndo: false, refusals, asked: open.length })
  }

  return {
    get: decisions.get,
    subscribe: decisions.subscribe,
    /** Ends the list of what was decided, but not what is still on its way. */
    forgetSettled: () =>
      change((next) => {
        for (const [id, { isSending }] of next) if (!isSending) next.delete(id)
      }),
    accept: (cards: readonly CatchUpCard[]) => decide('accepted', cards),
    skip: (cards: readonly CatchUpCard[]) => decide('skipped', cards),

    /** Those of one verdict. What can't be taken back stays decided. */
    async undo(verdict: Verdict, cards: readonly CatchUpCard[]): Promise<void> {
      const setSending = (isSending: boolean) =>
        change((next) => {
          for (const { id } of cards) {
            const decision = next.get(id)
            if (decision) next.set(id, { ...decision, isSending })
          }
        })
      setSending(true)
      const refusals = await takeBack[verdict](cards)
      setSending(false)
      change((next) => {
        for (const { id } of cards) if (!refusals.has(id)) next.delete(id)
      })
      if (refusals.size > 0) tell({ verdict, isUndo: true, refusals, asked: cards.length })
    },
  }
}
