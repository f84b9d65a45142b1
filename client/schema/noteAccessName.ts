import type { AccountId, NoteId } from '@fendles/core/ids/recordId'

/** The library fact about what the person may do with someone else's note. */
export function noteAccessName(userId: AccountId, noteId: NoteId): string {
  return noteAccessPrefix(userId) + noteId
}

export const noteAccessPrefix = (userId: AccountId) => `note-text-access:${userId}:`
