import { groupBy } from '@fendles/core/values/groupBy'
import { numberWording } from '@fendles/core/wording/count'
import { groupByKind } from './cardKinds'
import { doneWording } from './cardWording'
import type { CatchUpCard, Verdict } from './catchUpCards'
import type { Decision } from './createDecisions'

export type DoneRow = {
  key: string
  text: string
  /** Where to undo the cards that can't be undone here. */
  note?: string
  state: 'sending' | 'done' | 'undone'
  verdict: Verdict
  undoable: CatchUpCard[]
}

/** What the person has decided since the screen was opened, and earlier decisions that are still being carried out. */
export function decidedRows(decided: readonly Decision[]): DoneRow[] {
  const sending = new Set(decided.flatMap(({ card, isSending }) => (isSending ? card.id : [])))
  const stateOf = (cards: readonly CatchUpCard[]) =>
    cards.some(({ id }) => sending.has(id)) ? 'sending' : 'done'
  const of = (verdict: Verdict) => decided.filter((decision) => decision.verdict === verdict)

  const accepted = groupByKind(of('accepted').map(({ card }) => card)).map(({ kind, cards }) => {
    const undoable = cards.filter(canBeUndone)
    const note = undoable.length < cards.length ? UNDO_ELSEWHERE[kind] : undefined
    const text = doneWording(kind, cards.length)
    return { key: kind, text, note, state: stateOf(cards), verdict: 'accepted', undoable } as const
  })
  const skipped = [...groupBy(of('skipped'), ({ batch }) => batch)].map(([batch, together]) => {
    const cards = together.map(({ card }) => card)
    const text = `${numberWording(cards.length)} skipped`
    const key = `skip-${batch}`
    return { key, text, state: stateOf(cards), verdict: 'skipped', undoable: cards } as const
  })
  return [...accepted, ...skipped]
}

/** Changes that were already made, for example by the Librarian last night. */
export function pastRows(past: readonly CatchUpCard[]): DoneRow[] {
  return (['applied', 'undone'] as const).flatMap((status) =>
    groupByKind(past.filter(({ act }) => act.status === status)).map(({ kind, cards }) => ({
      key: `${status}-${kind}`,
      text: doneWording(kind, cards.length),
      state: status === 'undone' ? 'undone' : 'done',
      verdict: 'accepted',
      undoable: status === 'undone' ? [] : cards.filter(canBeUndone),
    })),
  )
}

const UNDO_ELSEWHERE: Partial<Record<CatchUpCard['kind'], string>> = {
  new_fendle: 'A fendle change is undone from that fendle.',
}

function canBeUndone({ kind, origin }: CatchUpCard): boolean {
  return kind !== 'rebuild' && origin.from !== 'fendle'
}
