import { type LabelledSource, sourceTabLabel } from '@fendles/core/links/sourceLabels'
import { cardTabWording, NOTE_CARD_ORDER, type NoteCardKind } from './noteCardKinds'
import { type RelatedState, relatedTabWording } from './related/relatedTab'
import type { NoteThing } from './things/noteThings'
import { otherCardLabel } from './things/otherCardLabel'

/** A card that a note has, and what the rail says of it. */
export type NoteCardTab = {
  kind: NoteCardKind
  label: string
  /** What stands on the card is still being looked for. */
  isWorking: boolean
}

type OnCards = {
  source: LabelledSource | null
  /** How many there are. */
  recordings: number
  /** How many rows the card of tasks has. */
  tasks: number
  /** Those that have a row. */
  things: readonly NoteThing[]
  /** The note is a place itself. */
  isPlace: boolean
  related: RelatedState
}

/** The cards that have something to show, in their order. */
export function noteCardTabs({
  source,
  recordings,
  tasks,
  things,
  isPlace,
  related,
}: OnCards): NoteCardTab[] {
  const counted: Partial<Record<NoteCardKind, number>> = { recording: recordings, tasks }
  const labelOf = (kind: NoteCardKind): string | null => {
    if (kind === 'source') return source && sourceTabLabel(source)
    if (kind === 'related') return relatedTabWording(related)
    const named = things.filter((one) => one.cardKind === kind).length
    const rows = counted[kind] ?? (kind === 'place' && isPlace ? 1 : named)
    if (rows === 0) return null
    return kind === 'other' ? otherCardLabel(things) : cardTabWording(kind, rows)
  }
  return NOTE_CARD_ORDER.flatMap((kind) => {
    const label = labelOf(kind)
    return label === null
      ? []
      : [{ kind, label, isWorking: kind === 'related' && related.isWorking }]
  })
}
