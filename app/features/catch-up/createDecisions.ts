import { createObservableValue } from '@fendles/core/values/createObservableValue'
import type { CatchUpCard, Verdict } from './catchUpCards'

export type Decision = {
  card: CatchUpCard
  verdict: Verdict
  /**
   * Skipped cards of one batch are listed and restored together. All cards that were skipped one by
   * one form batch 0.
   */
  batch: number
  /** Whether the decision or its undo is still being carried out. */
  isSending: boolean
}

/** For each card that couldn't be decided, the reason shown to the person. */
export type Refusals = ReadonlyMap<string, string>

type SendDecisions = (cards: readonly CatchUpCard[]) => Promise<Refusals>

export type DecisionPorts = {
  carryOut: Record<Verdict, SendDecisions>
  takeBack: Record<Verdict, SendDecisions>
  tell(refused: { verdict: Verdict; isUndo: boolean; refusals: Refusals; triedCount: number }): void
}

export type Decisions = ReturnType<typeof createDecisions>

/**
 * Stores the person's decisions about cards. A decision counts immediately, before the server has confirmed it. If it
 * fails, the card comes back.
 */
export function createDecisions({ carryOut, takeBack, tell }: DecisionPorts) {
  const decisions = createObservableValue<ReadonlyMap<string, Decision>>(new Map())
  let batches = 0

  function change(edit: (next: Map<string, Decision>) => void): void {
    const next = new Map(decisions.get())
    edit(next)
    decisions.set(next)
  }

  async function decide(verdict: Verdict, cards: readonly CatchUpCard[]): Promise<void> {
    // The same card may be decided twice, for example by a swipe and a button.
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
    if (refusals.size > 0) tell({ verdict, isUndo: false, refusals, triedCount: open.length })
  }

  return {
    get: decisions.get,
    subscribe: decisions.subscribe,
    forgetSettled: () =>
      change((next) => {
        for (const [id, { isSending }] of next) if (!isSending) next.delete(id)
      }),
    accept: (cards: readonly CatchUpCard[]) => decide('accepted', cards),
    skip: (cards: readonly CatchUpCard[]) => decide('skipped', cards),

    /** A decision that can't be undone stays in `decisions`. */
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
      if (refusals.size > 0) tell({ verdict, isUndo: true, refusals, triedCount: cards.length })
    },
  }
}
