import { type AnyFendle, everyFendleRead } from '@fendles/client/reads/sharing/everyFendle'
import { peopleById, peopleOfAllFendlesRead } from '@fendles/client/reads/sharing/people'
import { sharedFendleCountsRead } from '@fendles/client/reads/sharing/sharedFendles'
import { walkBreadcrumb } from '@fendles/core/fendles/fendlePaths'
import { buildFendleTree, type FendleTree } from '@fendles/core/fendles/fendleTree'
import type { FendleId } from '@fendles/core/ids/recordId'
import { peopleOnce } from '@fendles/core/sharing/people'
import { fendleSharingLine, type SharingLine } from '@fendles/core/sharing/sharingLine'
import type { SharingPerson } from '@fendles/core/wire/sharing'
import { useClient } from '../../base/library/useClient'
import { useRead } from '../../base/library/useRead'
import { useFendlesOn } from '../sharing/useSharing'
import { type Fendle, useEveryFendle, useFendleTree } from './fendleReads'
import { sharedByRows } from './sharedByRows'

const fileableTreeOf = sharedByRows((fendles: AnyFendle[]) =>
  buildFendleTree(fendles.filter(({ role }) => role !== 'reader')),
)
const peopleOf = sharedByRows(peopleById<FendleId>)

/** By fendle, everybody who has it by a share of its own. */
export function usePeopleOfFendles(): ReadonlyMap<FendleId, readonly SharingPerson[]> {
  return useRead(useFendlesOn() ? peopleOfAllFendlesRead() : null, peopleOf).data
}

/** Gives who has a fendle, also because of one that it lies in. Null for one that nobody else sees. */
export function useFendleSharing(): (id: FendleId) => SharingLine | null {
  const { userId } = useClient()
  const people = usePeopleOfFendles()
  const { data: tree } = useEveryFendle()
  return (id) => {
    if (people.size === 0) return null
    const way = walkBreadcrumb(tree.byId, id)
    return fendleSharingLine(peopleOnce(way.flatMap((on) => people.get(on.id) ?? [])), userId)
  }
}

/** The fendles that something can be put on: for notes, also those of others that the person may edit. */
export function useFileableFendles({ areNotes }: { areNotes: boolean }): FendleTree<Fendle> {
  const isOn = useFendlesOn() && areNotes
  const { data: own } = useFendleTree()
  const { data: fileable } = useRead(isOn ? everyFendleRead() : null, fileableTreeOf)
  return isOn ? fileable : own
}

/** How many notes there are on each fendle of another person, the own ones too. */
export function useOthersFendleCounts(): ReadonlyMap<FendleId, number> {
  const { data: counts } = useRead(useFendlesOn() ? sharedFendleCountsRead() : null, countsById)
  return counts
}

const countsById = sharedByRows(
  (rows: { fendleId: FendleId; notes: number }[]) =>
    new Map(rows.map(({ fendleId, notes }) => [fendleId, notes])),
)
