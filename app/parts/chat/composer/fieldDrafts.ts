import { createKeptDraft } from '@fendles/app/base/library/createKeptDraft'
import { readFact, removeFact, writeFact } from '@fendles/app/base/library/libraryFacts'
import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { addChatReference, type NoteReference } from '@fendles/core/chat/composerText'
import { noteIdSchema } from '@fendles/core/ids/recordId'
import { parsedJson } from '@fendles/core/values/parsedJson'
import type { ChatAttachment } from '@fendles/core/wire/chat'
import { z } from 'zod'

/** What stands in the field of a conversation. */
export type FieldDraft = {
  text: string
  references: readonly NoteReference[]
  attachment: ChatAttachment | null
}

export const EMPTY_DRAFT: FieldDraft = { text: '', references: [], attachment: null }

type KeptDraft = ReturnType<typeof createFieldDraft>

const ofLibraries = new WeakMap<LibraryClient, Map<string, KeptDraft>>()

/** What was written and not sent is there again when its page opens, also after the app has ended. */
export function fieldDraftOf(client: LibraryClient, key: string): KeptDraft {
  const drafts = ofLibraries.get(client) ?? new Map<string, KeptDraft>()
  ofLibraries.set(client, drafts)
  const draft = drafts.get(key) ?? createFieldDraft(client, `chat-draft:${key}`)
  drafts.set(key, draft)
  return draft
}

/** A file is too large to be kept, and is chosen again. */
const storedDraftSchema = z.object({
  text: z.string(),
  references: z.array(z.object({ id: noteIdSchema, title: z.string() })),
})

function createFieldDraft(client: LibraryClient, fact: string) {
  return createKeptDraft<FieldDraft>(client, {
    empty: EMPTY_DRAFT,
    async read() {
      const stored = storedDraftSchema.safeParse(parsedJson(await readFact(fact, client))).data
      return stored ? { ...stored, attachment: null } : null
    },
    keep: ({ text, references }) =>
      text === ''
        ? removeFact(fact, client)
        : writeFact(fact, JSON.stringify({ text, references }), client),
    join: (earlier, now) => ({
      ...now,
      text: earlier.text + now.text,
      references: now.references.reduce(addChatReference, earlier.references),
    }),
  })
}

/** The first question has left the field, which is that of its conversation from now on. */
export function moveField(
  client: LibraryClient,
  { from, to, sent }: { from: string; to: string; sent: FieldDraft },
): void {
  const field = fieldDraftOf(client, from)
  fieldDraftOf(client, to).change(draftAfter(sent, field.get()))
  field.change(EMPTY_DRAFT)
}

/** What is left once a question is on its way: the person may have gone on writing meanwhile. */
export function draftAfter(sent: FieldDraft, now: FieldDraft): FieldDraft {
  return {
    text: now.text.startsWith(sent.text) ? now.text.slice(sent.text.length).trimStart() : now.text,
    references: now.references.filter(({ id }) => !sent.references.some((note) => note.id === id)),
    attachment: now.attachment === sent.attachment ? null : now.attachment,
  }
}
