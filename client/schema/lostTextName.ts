import type { NoteId } from '@fendles/core/ids/recordId'

/** Library facts with the text of shared notes that the server may have lost. */
export const LOST_TEXT_PREFIX = 'lost-shared-text:'

export const lostTextName = (noteId: NoteId): string => LOST_TEXT_PREFIX + noteId
