import type { NoteId } from '@fendles/core/ids/recordId'
import type { Block } from '@fendles/core/note-text/document'
import { note_pairs } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import type { AccountRows } from '../storage/accountRows'
import { joined, list } from './markdownBlocks'
import { type ExportContext, noteLinks } from './thingPages'

type Pair = [NoteId, NoteId]

/** Pairs of notes that the person has linked. */
export function pairedNotes(rows: AccountRows): Pair[] {
  return rows
    .where(note_pairs, Sql`"kind" = 'linked' AND "deleted_at" IS NULL`)
    .map(({ item_a: one, item_b: other }) => [one, other])
}

/** A line for each pair of which both notes still exist. */
export function pairParts(pairs: readonly Pair[], context: ExportContext): Block[][] {
  const lines = pairs
    .map((pair) => noteLinks(pair, context).map((link) => [link]))
    .filter(({ length }) => length === 2)
    .map((links) => joined(links, ' – '))
  return lines.length === 0 ? [] : [list(lines)]
}
