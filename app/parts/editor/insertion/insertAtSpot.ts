import type { PastedFragment } from '@fendles/core/editor-messages/pageMessages'
import { editText } from '@fendles/core/note-document/editText'
import * as Y from 'yjs'
import type { NoteText } from '../link/noteText'
import { WRITER } from '../link/origins'
import { fileMarkdown, insertNoteFiles, insertNoteFragment, type SavedFile } from './noteFiles'
import { renderPastedNoteFragment } from './renderPastedNoteFragment'

/** A spot that stays with its text while the person and others write on; null for their end. */
export type TextSpot = Record<string, unknown> | null

/** Where files go that come only later. */
export type FileTarget = {
  spot: TextSpot
  /** Whoever was writing there writes on behind what has come; others only see it. */
  goOn(end: number): void
}

type Addition = {
  spot: TextSpot
  files: readonly SavedFile[]
  /** What was pasted together with the files. */
  fragment?: PastedFragment
}

/**
 * Puts saved files, and pasted words around them, where they were to go. Gives the spot behind them;
 * null when there is nothing to put there, or the note can't be changed now.
 */
export function insertAtSpot(
  { doc, getSnapshot }: Pick<NoteText, 'doc' | 'getSnapshot'>,
  { spot, files, fragment }: Addition,
): number | null {
  if (!doc || !getSnapshot().status.editable) return null
  const body = doc.getText('body')
  const text = body.toString()
  const at = offsetOf(spot, doc) ?? text.length
  const edit = fragment?.hasContent
    ? insertNoteFragment(text, at, renderPastedNoteFragment(fragment, files))
    : insertNoteFiles(text, at, files)
  if (edit.body === text) return null
  editText(body, [edit], WRITER)
  const end = edit.from + edit.insert.length
  // The empty line before the next words is there to write on.
  const isBeforeWords = edit.insert.endsWith('\n\n') && /[^\n]/.test(edit.body.charAt(end))
  return isBeforeWords ? end - 1 : end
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
  editText(body, [{ from: at, to: at, insert }], WRITER)
  return at + insert.length
}

/** Where a spot of the body is now. */
export function offsetOf(spot: TextSpot, doc: Y.Doc): number | undefined {
  if (!spot) return undefined
  const position = Y.createRelativePositionFromJSON(spot)
  return Y.createAbsolutePositionFromRelativePosition(position, doc)?.index
}
