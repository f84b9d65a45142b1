import type { NoteRowWords } from '@fendles/client/reads/noteLists'
import { displayTitleOf } from '@fendles/core/links/displayTitle'
import { enrichmentOf } from '@fendles/core/links/enrichment'
import { DenseRow } from '@fendles/design/rows/DenseRow'
import { useListSelectionEntry } from '@fendles/design/selection/listSelectionContext'
import { SkeletonRows } from '@fendles/design/skeleton/SkeletonRows'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { useFontScale } from '@fendles/design/type/fontScale'
import { type NoteWay, noteWayWords } from '../capture/way/noteWay'
import { fendlePigment } from '../fendles/fendlePigment'
import { useFendleTree } from '../fendles/fendleReads'
import { openNote } from './openNote'

/** From here on a title and a date have no room beside each other. */
const LARGE_TEXT = 1.3

type Props = {
  id: string
  /** Missing for the moment in which they are read, when somebody scrolls very fast. */
  words:
    | Pick<NoteRowWords, 'title' | 'content' | 'sourceUrl' | 'enrichment' | 'recordedMs'>
    | undefined
  /** Whose colour the row shows. */
  fendleId?: string | null
  /** What the list says of the note beside its title: a date, a reason. */
  meta: string
  /** How a new note is on its way; it stands in place of the rest. */
  way?: NoteWay
}

/** A note in a list. All lists of notes have this row. */
export function NoteRow({ id, words, fendleId, meta, way }: Props) {
  const { data: fendles } = useFendleTree()
  const select = useListSelectionEntry()
  const hasLargeText = useFontScale() > LARGE_TEXT
  if (!words) return <RowToCome />
  const about = way ? noteWayWords(way) : meta
  return (
    <DenseRow
      selectionId={id}
      title={displayTitleOf({ ...words, enrichment: enrichmentOf(words.enrichment) })}
      meta={hasLargeText ? undefined : about}
      secondLine={hasLargeText ? about : undefined}
      fendleColor={fendleId ? fendlePigment(fendles, fendleId)?.pigment : undefined}
      onPress={() => openNote(id)}
      onLongPress={select ? () => select(id) : undefined}
      testID={`note-row-${id}`}
    />
  )
}

function RowToCome() {
  return <SkeletonRows breath={useSkeletonBreath()} rows={1} />
}
