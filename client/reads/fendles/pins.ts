import {
  buildFendleIndex,
  type FendlePathNode,
  pathToFendle,
} from '@fendles/core/fendles/fendlePaths'
import type { FendleId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { compareTexts } from '@fendles/core/values/compareTexts'
import { makeRead, type Read } from '../makeRead'
import { firstFendleSql, type NamedNote, namingColumnsSql } from '../notes/noteColumns'

type PinnedFendleRow = { id: FendleId; name: string; pinnedAt: string }

export function pinnedFendlesRead(): Read<PinnedFendleRow> {
  return makeRead(
    Sql`SELECT id, name, pinned_at AS pinnedAt FROM categories
    WHERE deleted_at IS NULL AND pinned_at IS NOT NULL`,
  )
}

type PinnedNoteRow = NamedNote & {
  id: NoteId
  pinnedAt: string
  /** The fendle that the note has been on longest. */
  fendleId: FendleId | null
  fendleName: string | null
}

export function pinnedNotesRead(): Read<PinnedNoteRow> {
  const fendleId = firstFendleSql(Sql`i`)
  return makeRead(
    Sql`SELECT i.id, ${namingColumnsSql(Sql`i`)}, i.pinned_at AS pinnedAt,
      ${fendleId} AS fendleId, ifnull(
        (SELECT name FROM categories WHERE id = ${fendleId}),
        (SELECT name FROM shared_fendle_copies WHERE fendle_id = ${fendleId} LIMIT 1)) AS fendleName
    FROM items i WHERE i.deleted_at IS NULL AND i.pinned_at IS NOT NULL`,
  )
}

type PinnedFendle = {
  kind: 'fendle'
  fendleId: FendleId
  name: string
  rootFendleId: FendleId
  pinnedAt: string
}

type PinnedNote = NamedNote & {
  kind: 'note'
  noteId: NoteId
  fendleName: string | null
  rootFendleId: FendleId | null
  pinnedAt: string
}

export type PinEntry = PinnedFendle | PinnedNote

export function pinnedEntries(
  fendles: readonly PinnedFendleRow[],
  notes: readonly PinnedNoteRow[],
  tree: readonly FendlePathNode[],
): PinEntry[] {
  const index = buildFendleIndex(tree)
  const rootOf = (fendleId: FendleId) => pathToFendle(index, fendleId)[0]?.id ?? fendleId
  return [
    ...fendles.map(({ id, name, pinnedAt }): PinnedFendle => {
      return { kind: 'fendle', fendleId: id, name, rootFendleId: rootOf(id), pinnedAt }
    }),
    ...notes.map(({ id, fendleId, ...note }): PinnedNote => {
      const rootFendleId = fendleId === null ? null : rootOf(fendleId)
      return { kind: 'note', noteId: id, ...note, rootFendleId }
    }),
  ].sort(comparePins)
}

function comparePins(a: PinEntry, b: PinEntry): number {
  const byTime = Date.parse(b.pinnedAt) - Date.parse(a.pinnedAt)
  if (byTime !== 0) return byTime
  return compareTexts(idOf(a), idOf(b))
}

function idOf(pin: PinEntry): string {
  return pin.kind === 'fendle' ? pin.fendleId : pin.noteId
}
