import type { LibraryClient } from '@fendles/client/library/libraryClient'
import type { NoteReference } from '@fendles/core/chat/composerText'
import { createWatchedValue } from '@fendles/core/values/createWatchedValue'
import type { ChatAttachment } from '@fendles/core/wire/chat'

/** What stands in the field of a conversation. */
export type FieldDraft = {
  text: string
  references: readonly NoteReference[]
  attachment: ChatAttachment | null
}

export const EMPTY_DRAFT: FieldDraft = { text: '', references: [], attachment: null }

type KeptDraft = ReturnType<typeof createWatchedValue<FieldDraft>>

const ofLibraries = new WeakMap<LibraryClient, Map<string, KeptDraft>>()

/** What was written and not sent is there again when its page opens the next time. */
export function fieldDraftOf(client: LibraryClient, key: string): KeptDraft {
  const drafts = ofLibraries.get(client) ?? new Map<string, KeptDraft>()
  ofLibraries.set(client, drafts)
  const draft = drafts.get(key) ?? createWatchedValue(EMPTY_DRAFT)
  drafts.set(key, draft)
  return draft
}

/** What is left once a question is on its way: the person may have gone on writing meanwhile. */
export function draftAfter(sent: FieldDraft, now: FieldDraft): FieldDraft {
  return {
    text: now.text.startsWith(sent.text) ? now.text.slice(sent.text.length).trimStart() : now.text,
    references: now.references.filter(({ id }) => !sent.references.some((note) => note.id === id)),
    attachment: now.attachment === sent.attachment ? null : now.attachment,
  }
}
