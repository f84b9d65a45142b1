import { createStoredDraft } from '@fendles/app/base/library/createStoredDraft'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { addChatReference, type NoteReference } from '@fendles/core/chat/composerText'
import { noteIdSchema } from '@fendles/core/ids/recordId'
import { parsedJson } from '@fendles/core/values/parsedJson'
import type { ChatAttachment } from '@fendles/core/wire/chat'
import { z } from 'zod'

export type FieldDraft = {
  text: string
  references: readonly NoteReference[]
  attachment: ChatAttachment | null
}

export const EMPTY_DRAFT: FieldDraft = { text: '', references: [], attachment: null }

type StoredDraft = ReturnType<typeof createFieldDraft>

const draftsByLibrary = new WeakMap<LibraryClient, Map<string, StoredDraft>>()

/** The draft of a conversation's text field. Everything except an attached file is kept even if the app is closed. */
export function fieldDraftOf(client: LibraryClient, key: string): StoredDraft {
  const drafts = draftsByLibrary.get(client) ?? new Map<string, StoredDraft>()
  draftsByLibrary.set(client, drafts)
  const draft = drafts.get(key) ?? createFieldDraft(client, `chat-draft:${key}`)
  drafts.set(key, draft)
  return draft
}

/** Attached files are too large to store, so they have to be chosen again after a restart. */
const storedDraftSchema = z.object({
  text: z.string(),
  references: z.array(z.object({ id: noteIdSchema, title: z.string() })),
})

function createFieldDraft(client: LibraryClient, fact: string) {
  return createStoredDraft<FieldDraft>(client, {
    empty: EMPTY_DRAFT,
    name: fact,
    serialize: ({ text, references }) =>
      text === '' && references.length === 0 ? null : JSON.stringify({ text, references }),
    parse(text) {
      const stored = storedDraftSchema.safeParse(parsedJson(text)).data
      return stored ? { ...stored, attachment: null } : null
    },
    // The person may type before the stored draft has been read.
    join: (stored, typed) => ({
      ...typed,
      text: stored.text + typed.text,
      references: typed.references.reduce(addChatReference, stored.references),
    }),
  })
}

/** Once a question has begun a conversation, moves the rest of the draft to that conversation. */
export function moveDraft(
  client: LibraryClient,
  { from, to, sent }: { from: string; to: string; sent: FieldDraft },
): void {
  const field = fieldDraftOf(client, from)
  fieldDraftOf(client, to).change(draftAfter(sent, field.get()))
  field.change(EMPTY_DRAFT)
}

/** The draft without the question that was just sent. The person may have continued typing in the meantime. */
export function draftAfter(sent: FieldDraft, draft: FieldDraft): FieldDraft {
  const { text, references, attachment } = draft
  return {
    text: text.startsWith(sent.text) ? text.slice(sent.text.length).trimStart() : text,
    references: references.filter(({ id }) => !sent.references.some((note) => note.id === id)),
    attachment: attachment === sent.attachment ? null : attachment,
  }
}
