import { peopleById, peopleOfAllFendlesRead } from '@fendles/client/reads/sharing/people'
import { pathToFendle } from '@fendles/core/fendles/fendlePaths'
import type { FendleId } from '@fendles/core/ids/recordId'
import type { SharingPerson } from '@fendles/core/sharing/people'
import { dedupePeople } from '@fendles/core/sharing/people'
import { fendleSharingLine, type SharingLine } from '@fendles/core/sharing/sharingLine'
import { cacheByRows } from '../../base/library/cacheByRows'
import { useClient } from '../../base/library/useClient'
import { useRead } from '../../base/library/useRead'
import { useEveryFendle } from './everyFendle'
import { useCanShareFendles } from './useSharing'

const peopleOf = cacheByRows(peopleById<FendleId>)

/** Leaves out people who only have access through a parent fendle. */
export function usePeopleOfFendles(): ReadonlyMap<FendleId, readonly SharingPerson[]> {
  return useRead(useCanShareFendles() ? peopleOfAllFendlesRead() : null, peopleOf).data
}

/**
 * Returns a function for a fendle's sharing line, such as "Shared with Ana". Access through a
 * parent fendle counts too. The line is null while loading, and for private fendles.
 */
export function useFendleSharing(): (id: FendleId) => SharingLine | null {
  const { userId } = useClient()
  const people = usePeopleOfFendles()
  const { data: tree } = useEveryFendle()
  return (id) => {
    if (people.size === 0) return null
    const path = pathToFendle(tree.byId, id)
    return fendleSharingLine(
      dedupePeople(path.flatMap((fendle) => people.get(fendle.id) ?? [])),
      userId,
    )
  }
}
