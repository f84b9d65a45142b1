import type { AccountId, NoteId } from '@fendles/core/ids/recordId'

/** Where `client_state` says what the person may do with somebody else's note. */
export function noteAccessName(userId: AccountId, noteId: NoteId): string {
  return noteAccessPrefix(userId) + noteId
}

export const noteAccessPrefix = (userId: AccountId) => `note-text-access:${userId}:`
