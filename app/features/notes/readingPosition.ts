import type { NoteId } from '@fendles/core/ids/recordId'
import { getPref, setPref } from '../../base/preferences/preferences'

/** Positions closer to the top aren't restored. */
const MIN_RESTORE_OFFSET = 120

const readingPositionKey = (noteId: NoteId) => `pref_reading_position:${noteId}`

/** In points from the top of the note. */
export async function getReadingPosition(noteId: NoteId): Promise<number> {
  const offset = Number(await getPref(readingPositionKey(noteId)))
  return Number.isFinite(offset) && offset >= MIN_RESTORE_OFFSET ? offset : 0
}

export async function setReadingPosition(noteId: NoteId, offset: number): Promise<void> {
  const shouldRestore = Number.isFinite(offset) && offset >= MIN_RESTORE_OFFSET
  await setPref(readingPositionKey(noteId), shouldRestore ? String(Math.round(offset)) : '')
}
