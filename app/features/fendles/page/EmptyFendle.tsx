import { useRead } from '@fendles/app/base/library/useRead'
import { useThingShelves } from '@fendles/app/parts/things/useThingShelves'
import {
  notesInFendleRead,
  openTasksInFendleRead,
  placesInFendleRead,
} from '@fendles/client/reads/fendlePage'
import { sharedNotesRead } from '@fendles/client/reads/sharing/sharedNotes'
import { doneTasksRead } from '@fendles/client/reads/taskReads'
import type { FendleId } from '@fendles/core/ids/recordId'
import { EmptyState } from '@fendles/design'
import { FendlesIcon } from '@fendles/design/glyphs/icons'
import type { FendleLens } from './bodyItems'
import { emptyFendleWording } from './emptyFendleWording'
import { useFendleIds } from './useFendleIds'

type Props = {
  fendleId: FendleId
  name: string
  lens: FendleLens
  onlyHere: boolean
  onShowAll(): void
}

/** Shown if a fendle has no notes, tasks or places, or if the selected chips hide them. */
export function EmptyFendle({ fendleId, onShowAll, ...chosen }: Props) {
  const all = { fendleId, onlyHere: false, limit: 1 }
  const fendleIds = useFendleIds(all)
  const contents = [
    useRead(notesInFendleRead(all)),
    useRead(sharedNotesRead({ kind: 'fendle', scope: all }, 1)),
    useRead(openTasksInFendleRead(all)),
    useRead(doneTasksRead(1, fendleIds)),
    useRead(placesInFendleRead(all)),
  ]
  const shelves = useThingShelves(fendleId)
  if (![...contents, shelves].every(({ isFetched }) => isFetched)) return null
  const isAllEmpty = contents.every(({ data }) => data.length === 0)
  // Places are listed on this page, other kinds on pages of their own.
  const kinds = shelves.data.flatMap(({ kind }) => (kind === 'place' ? [] : kind))
  const { showAll, ...wording } = emptyFendleWording({ ...chosen, isAllEmpty, kinds })
  const action = showAll === undefined ? undefined : { label: showAll, onPress: onShowAll }
  return <EmptyState glyph={FendlesIcon} {...wording} action={action} testID="fendle-empty" />
}
