import type { PastedFragment } from '@fendles/core/editor-messages/pageMessages'
import * as Y from 'yjs'
import type { NoteText } from '../link/noteText'
import { WRITER } from '../link/origins'
import { writeEdits } from '../link/writeEdits'
import { fileMarkdown, insertNoteFiles, insertNoteFragment, type SavedFile } from './noteFiles'
import { renderPastedNoteFragment } from './renderPastedNoteFragment'

/** A place that stays with its words while the person and others write on; null for their end. */
export type WordsPlace = Record<string, unknown> | null

/** Where files go that come only later. */
export type FileTarget = {
  place: WordsPlace
  /** Whoever was writing there writes on behind what has come; others only see it. */
  goOn(end: number): void
}

type Addition = {
  place: WordsPlace
  files: readonly SavedFile[]
  /** What was pasted together with the files. */
  fragment?: PastedFragment
}

/**
 * Puts saved files, and pasted words around them, where they were to go. Gives the place behind them;
 * null when there is nothing to put there, or the note can't be changed now.
 */
export function insertAtPlace(
  { doc, getSnapshot }: Pick<NoteText, 'doc' | 'getSnapshot'>,
  { place, files, fragment }: Addition,
): number | null {
  if (!doc || !getSnapshot().status.editable) return null
  const body = doc.getText('body')
  const words = body.toString()
  const at = offsetOf(place, doc) ?? words.length
  const edit = fragment?.hasContent
    ? insertNoteFragment(words, at, renderPastedNoteFragment(fragment, files))
    : insertNoteFiles(words, at, files)
  if (edit.body === words) return null
  writeEdits(body, [edit], WRITER)
  return edit.from + edit.insert.length
}

/** Puts a further file under one that was put there just now. */
export function insertBehind(
  { doc, getSnapshot }: Pick<NoteText, 'doc' | 'getSnapshot'>,
  before: SavedFile,
  file: SavedFile,
): number | null {
  if (!doc || !getSnapshot().status.editable) return null
  const body = doc.getText('body')
  const written = fileMarkdown(before)
  const start = body.toString().indexOf(written)
  // The person has deleted it meanwhile.
  if (start === -1) return null
  const at = start + written.length
  const insert = `\n${fileMarkdown(file)}`
  writeEdits(body, [{ from: at, to: at, insert }], WRITER)
  return at + insert.length
}

function offsetOf(place: WordsPlace, doc: Y.Doc): number | undefined {
  if (!place) return undefined
  const position = Y.createRelativePositionFromJSON(place)
  return Y.createAbsolutePositionFromRelativePosition(position, doc)?.index
}
