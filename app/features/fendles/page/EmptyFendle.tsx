import { useRead } from '@fendles/app/base/library/useRead'
import {
  notesInFendleRead,
  openTasksInFendleRead,
  placesInFendleRead,
} from '@fendles/client/reads/fendlePage'
import { doneTasksRead } from '@fendles/client/reads/taskReads'
import type { FendleId } from '@fendles/core/ids/recordId'
import { EmptyState } from '@fendles/design'
import { FendlesIcon } from '@fendles/design/glyphs/icons'
import { type FendleLens, lensLabel } from './bodyItems'
import { useFendleIds } from './useFendleIds'

type Chosen = {
  name: string
  lens: FendleLens
  /** What lies in its sub-fendles is left out. */
  onlyHere: boolean
  /** Nothing is in its sub-fendles either. */
  isAllEmpty: boolean
}
type Props = Omit<Chosen, 'isAllEmpty'> & { fendleId: FendleId; onShowAll(): void }

/** Stands in the place of the rows where a fendle, or what was chosen of it, has none. */
export function EmptyFendle({ fendleId, onShowAll, ...chosen }: Props) {
  const all = { fendleId, onlyHere: false, limit: 1 }
  const fendleIds = useFendleIds(all)
  const held = [
    useRead(notesInFendleRead(all)),
    useRead(openTasksInFendleRead(all)),
    useRead(doneTasksRead(1, fendleIds)),
    useRead(placesInFendleRead(all)),
  ]
  if (!held.every(({ isFetched }) => isFetched)) return null
  const isAllEmpty = held.every(({ data }) => data.length === 0)
  const { showAll, ...wording } = wordingOf({ ...chosen, isAllEmpty })
  const action = showAll === undefined ? undefined : { label: showAll, onPress: onShowAll }
  return <EmptyState glyph={FendlesIcon} {...wording} action={action} testID="fendle-empty" />
}

type Wording = { headline: string; line: string; showAll?: string }

function wordingOf({ name, lens, onlyHere, isAllEmpty }: Chosen): Wording {
  if (lens !== 'all' && !isAllEmpty)
    return {
      headline: `No ${lensLabel(lens).toLowerCase()} left here`,
      line: `${name} still holds everything else.`,
      showAll: 'Show all',
    }
  if (onlyHere && !isAllEmpty)
    return {
      headline: `Nothing filed directly in ${name}`,
      line: 'Everything here is filed in a sub-fendle.',
      showAll: 'Show all saves',
    }
  return {
    headline: 'Nothing on this fendle yet',
    line: 'Anything you file here shows up on this page.',
  }
}
