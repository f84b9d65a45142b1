import type { LibraryReader } from '@fendles/client/database/port'
import { type FendleCount, fendleCountsRead } from '@fendles/client/reads/fendles/fendleCounts'
import { type DeletedFendle, deletedFendlesRead } from '@fendles/client/reads/fendles/fendleDeletes'
import { type FendleTreeRow, fendleTreeRead } from '@fendles/client/reads/fendles/fendleTree'
import {
  type PinEntry,
  pinnedEntries,
  pinnedFendlesRead,
  pinnedNotesRead,
} from '@fendles/client/reads/fendles/pins'
import { readOnce } from '@fendles/client/reads/makeRead'
import {
  type AnyFendle,
  everyFendleRead,
  takesNotes,
} from '@fendles/client/reads/sharing/everyFendle'
import { othersNotesOnOwnFendlesRead } from '@fendles/client/reads/sharing/sharedFendles'
import { kindCountsByFendleRead } from '@fendles/client/reads/things/kindCountsByFendle'
import { buildFendleTree, type FendleTree } from '@fendles/core/fendles/fendleTree'
import type { FendleId } from '@fendles/core/ids/recordId'
import type { ThingKind } from '@fendles/core/things/thingKinds'
import { cacheByRows } from '../../base/library/cacheByRows'
import { combineReads } from '../../base/library/combineReads'
import { type ReadResult, useRead } from '../../base/library/useRead'
import { everyTreeOf } from '../sharing/everyFendle'

export type Fendle = FendleTreeRow

/**
 * The tree of the person's own fendles. It is built once and shared, so it costs little even if every row of a list
 * uses it.
 */
export function useFendleTree(): ReadResult<FendleTree<Fendle>> {
  return useRead(fendleTreeRead(), treeOf)
}

/** Null while loading, after the fendle was deleted, and for other people's fendles. */
export function useFendle(id: string | null): ReadResult<Fendle | null> {
  const { data: tree, ...result } = useFendleTree()
  return { ...result, data: (id !== null && tree.byId.get(id)) || null }
}

/** Includes other people's fendles. */
export function useFendles(ids: readonly string[]): AnyFendle[] {
  const { data: tree } = useRead(ids.length > 0 ? everyFendleRead() : null, everyTreeOf)
  return ids.flatMap((id) => tree.byId.get(id) ?? [])
}

/** Leaves out other people's fendles that the person can only read, or has lost access to since they chose them. */
export function useFendlesForNewNotes(ids: readonly string[]): AnyFendle[] {
  return useFendles(ids).filter(takesNotes)
}

type NamedFendle = {
  id: FendleId
  name: string
  takesNotes: boolean
}

/**
 * Looks up fendles for messages after a change. If they can't be read, they are called "a fendle": an error would look
 * as if the change had failed. Reads the database, because a screen's tree may not contain a fendle that was just
 * created.
 */
export async function fendleNamer(db: LibraryReader): Promise<(id: FendleId) => NamedFendle> {
  const { byId } = everyTreeOf(await readOnce(db, everyFendleRead()).catch(() => []))
  return (id) => {
    const fendle = byId.get(id)
    const name = fendle?.name ?? 'a fendle'
    return { id, name, takesNotes: fendle !== undefined && takesNotes(fendle) }
  }
}

/**
 * How many notes are on each of the person's own fendles, including nested fendles and other people's notes. Updated
 * with a short delay. Empty until they have been counted.
 */
export function useFendleCounts(): ReadResult<ReadonlyMap<string, number>> {
  const own = useRead(fendleCountsRead(), countsById)
  const others = useRead(othersNotesOnOwnFendlesRead())
  return { data: withOthers(own.data, others.data), ...combineReads(own, others) }
}

function withOthers(
  own: ReadonlyMap<string, number>,
  others: readonly { fendleId: FendleId; notes: number }[],
): ReadonlyMap<string, number> {
  const counted = others.filter(({ fendleId }) => own.has(fendleId))
  if (counted.length === 0) return own
  const sums = counted.map(
    ({ fendleId, notes }) => [fendleId, (own.get(fendleId) ?? 0) + notes] as const,
  )
  return new Map([...own, ...sums])
}

export function useKindCountsByFendle(
  kind: ThingKind | null,
): ReadResult<ReadonlyMap<string, number>> {
  return useRead(
    kind && kindCountsByFendleRead(kind),
    (rows) => new Map(rows.map(({ id, count }) => [id, count])),
  )
}

/** Fendles deleted on this phone that can be restored, newest first. */
export function useDeletedFendles(): ReadResult<DeletedFendle[]> {
  return useRead(deletedFendlesRead())
}

/** Fendles and notes, newest pin first. */
export function usePinned(): ReadResult<PinEntry[]> {
  const fendles = useRead(pinnedFendlesRead())
  const notes = useRead(pinnedNotesRead())
  const tree = useFendleTree()
  return {
    data: pinnedEntries(fendles.data, notes.data, [...tree.data.byId.values()]),
    ...combineReads(fendles, notes, tree),
  }
}

const treeOf = cacheByRows<Fendle, FendleTree<Fendle>>(buildFendleTree)
const countsById = cacheByRows((rows: FendleCount[]): ReadonlyMap<string, number> => {
  return new Map(rows.map(({ id, noteCount }) => [id, noteCount]))
})
