import { editText } from '@fendles/core/note-document/editText'
import * as Y from 'yjs'
import type { NoteText } from '../link/noteText'
import { WRITER } from '../link/origins'
import { fileMarkdown, insertNoteFiles, type SavedFile } from './noteFiles'

/** A position in a note that moves with the text while people type. Null means the end of the note. */
export type TextSpot = Record<string, unknown> | null

/** Where to insert files that arrive later. */
export type FileTarget = {
  spot: TextSpot
  /** Continues after the inserted files: moves the caret there if the person was writing, otherwise only scrolls. */
  goOn(end: number): void
}

type Addition = {
  spot: TextSpot
  files: readonly SavedFile[]
}

/**
 * Returns the offset at which to continue writing, or null if there is nothing to insert or the note can't be changed
 * now.
 */
export function insertAtSpot(
  { doc, getSnapshot }: Pick<NoteText, 'doc' | 'getSnapshot'>,
  { spot, files }: Addition,
): number | null {
  if (!doc || !getSnapshot().status.editable) return null
  const body = doc.getText('body')
  const text = body.toString()
  const at = offsetOf(spot, doc) ?? text.length
  const edit = insertNoteFiles(text, at, files)
  if (edit.body === text) return null
  editText(body, [edit], WRITER)
  const end = edit.from + edit.insert.length
  // Place the caret on the empty line before the following text.
  const isBeforeWords = edit.insert.endsWith('\n\n') && /[^\n]/.test(edit.body.charAt(end))
  return isBeforeWords ? end - 1 : end
}

/** Returns the offset after the inserted file, or null if it couldn't be inserted. */
export function insertBelowFile(
  { doc, getSnapshot }: Pick<NoteText, 'doc' | 'getSnapshot'>,
  above: SavedFile,
  file: SavedFile,
): number | null {
  if (!doc || !getSnapshot().status.editable) return null
  const body = doc.getText('body')
  const markdown = fileMarkdown(above)
  const start = body.toString().indexOf(markdown)
  // `above` was deleted or its caption has changed. The caller shows `file` below the text.
  if (start === -1) return null
  const at = start + markdown.length
  const insert = `\n${fileMarkdown(file)}`
  editText(body, [{ from: at, to: at, insert }], WRITER)
  return at + insert.length
}

export function offsetOf(spot: TextSpot, doc: Y.Doc): number | undefined {
  if (!spot) return undefined
  const position = Y.createRelativePositionFromJSON(spot)
  return Y.createAbsolutePositionFromRelativePosition(position, doc)?.index
}
