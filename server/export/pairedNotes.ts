import type { NoteId } from '@fendles/core/ids/recordId'
import type { Block } from '@fendles/core/note-text/document'
import { note_pairs } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import type { AccountRows } from '../storage/accountRows'
import { joined, list } from './markdownBlocks'
import { type ExportContext, noteLinks } from './thingPages'

type Pair = [NoteId, NoteId]

export function pairedNotes(rows: AccountRows): Pair[] {
  return rows
    .where(note_pairs, Sql`"kind" = 'linked' AND "deleted_at" IS NULL`)
    .map(({ item_a: one, item_b: other }) => [one, other])
}

/** Lists each pair on one line. Skips pairs in which one of the notes no longer exists. */
export function pairParts(pairs: readonly Pair[], context: ExportContext): Block[][] {
  const lines = pairs
    .map((pair) => noteLinks(pair, context).map((link) => [link]))
    .filter(({ length }) => length === 2)
    .map((links) => joined(links, ' – '))
  return lines.length === 0 ? [] : [list(lines)]
}
