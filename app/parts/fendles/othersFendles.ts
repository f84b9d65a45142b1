import {
  type AnyFendle,
  everyFendleRead,
  takesNotes,
} from '@fendles/client/reads/sharing/everyFendle'
import { sharedFendleCountsRead } from '@fendles/client/reads/sharing/sharedFendles'
import { buildFendleTree, type FendleTree } from '@fendles/core/fendles/fendleTree'
import type { FendleId } from '@fendles/core/ids/recordId'
import { cacheByRows } from '../../base/library/cacheByRows'
import { useRead } from '../../base/library/useRead'
import { useCanShareFendles } from '../sharing/useSharing'
import { type Fendle, useFendleTree } from './fendleReads'

const fileableTreeOf = cacheByRows((fendles: AnyFendle[]) =>
  buildFendleTree(fendles.filter(takesNotes)),
)

/** The person's own fendles. For notes, also other people's fendles that the person can edit. */
export function useFileableFendles({ areNotes }: { areNotes: boolean }): FendleTree<Fendle> {
  const isOn = useCanShareFendles() && areNotes
  const { data: own } = useFendleTree()
  const { data: fileable } = useRead(isOn ? everyFendleRead() : null, fileableTreeOf)
  return isOn ? fileable : own
}

/** How many notes are on each fendle of other people, including the person's own notes. */
export function useOthersFendleCounts(): ReadonlyMap<FendleId, number> {
  const { data: counts } = useRead(
    useCanShareFendles() ? sharedFendleCountsRead() : null,
    countsById,
  )
  return counts
}

const countsById = cacheByRows(
  (rows: { fendleId: FendleId; notes: number }[]) =>
    new Map(rows.map(({ fendleId, notes }) => [fendleId, notes])),
)
