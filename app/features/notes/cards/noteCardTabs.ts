import { type LabelledSource, sourceTabLabel } from '@fendles/core/links/sourceLabels'
import { cardTabWording, NOTE_CARD_ORDER, type NoteCardKind } from './noteCardKinds'
import { type RelatedState, relatedTabWording } from './related/relatedTab'
import type { NoteThing } from './things/noteThings'
import { otherCardLabel } from './things/otherCardLabel'

export type NoteCardTab = {
  kind: NoteCardKind
  label: string
  /** The card's content is still being looked up. */
  isWorking: boolean
}

type OnCards = {
  source: LabelledSource | null
  recordings: number
  tasks: number
  things: readonly NoteThing[]
  /** The note itself has a location. */
  isPlace: boolean
  related: RelatedState
}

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
    const thingCount = things.filter((one) => one.cardKind === kind).length
    const rows = counted[kind] ?? (kind === 'place' && isPlace ? 1 : thingCount)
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
