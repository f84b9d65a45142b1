import type { AccountId, NoteId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { parsedJson } from '@fendles/core/values/parsedJson'
import * as Y from 'yjs'
import { z } from 'zod'
import { removeClientState, writeClientState } from '../database/clientState'
import { makeRead, type Read } from '../reads/makeRead'
import { note_text_docs } from '../schema/deviceTables'
import { checklistForNewNote } from '../writes/checklists/typedLines'
import { showTexts } from '../writes/note-document/documentWrites'
import {
  documentOf,
  readStoredDocument,
  type StoredUpdate,
  textsOf,
} from '../writes/note-document/storedDocument'
import { makeNote } from '../writes/notes/makeNote'
import { noteFromTexts } from '../writes/notes/unfinishedNote'
import type { WriteContext } from '../writes/runWrite'
import { forgetDownloadedDocument } from './forgetSharedNote'
import { textOfStructs } from './ownText'

const keptTextSchema = z.object({
  noteId: z.string(),
  /** "server_restored": the server lost parts of the note on which they build. */
  reason: z.enum(['access_revoked', 'read_only', 'sharing_paused', 'server_restored']),
  /** The note's. */
  title: z.string(),
  /** What the person had typed, and nothing that others wrote. */
  body: z.string(),
  createdAt: z.string(),
})

type KeptRecord = z.infer<typeof keptTextSchema>
export type KeptReason = KeptRecord['reason']

/**
 * Words that a person typed in a shared note and may not send any more. They are nowhere else, so
 * they stay until the person decides.
 */
export type KeptText = Omit<KeptRecord, 'reason'> & {
  /** Names it among all that is kept. */
  name: string
  reason: KeptReason | null
}

const prefixOf = (userId: AccountId) => `note-text-recovery:${userId}:`

/** Takes what waits for the server out of a note, and keeps it for the person. */
export async function keepUnsendableText(
  ctx: WriteContext,
  noteId: NoteId,
  reason: KeptReason,
): Promise<void> {
  const { confirmed, updates } = await readStoredDocument(ctx.tx, noteId)
  if (updates.length === 0) return
  const document = documentOf([...confirmed, ...updates.map(({ bytes }) => bytes)])
  await keepTypedText(ctx, { noteId, reason, document, updates })
  document.destroy()
  await ctx.tx.execute(Sql`DELETE FROM note_text_updates WHERE item_id = ?`, [noteId])
  await showTexts(ctx, noteId, textsOf(documentOf(confirmed)))
}

/**
 * Keeps what was typed in a document by these updates. Whoever goes on typing while that happens has
 * it kept once more, with all that was typed before: the first update names the record.
 */
export async function keepTypedText(
  ctx: WriteContext,
  typed: {
    noteId: NoteId
    reason: KeptReason
    document: Y.Doc
    updates: readonly StoredUpdate[]
  },
): Promise<void> {
  const { noteId, reason, document, updates } = typed
  const structs = updates.flatMap(({ bytes }) => Y.decodeUpdate(bytes).structs)
  const body = textOfStructs(document.getText('body'), structs)
  const hasOwnTitle = textOfStructs(document.getText('title'), structs) !== ''
  // Whoever only removed words has none to lose.
  if (body === '' && !hasOwnTitle) return
  const { title } = textsOf(document)
  await keepRecord(ctx, `${updates[0]?.id}`, { noteId, reason, title, body })
}

function keepRecord(
  ctx: WriteContext,
  id: string,
  record: Omit<KeptRecord, 'createdAt'>,
): Promise<void> {
  const kept: KeptRecord = { ...record, createdAt: ctx.now }
  const name = `${prefixOf(ctx.userId)}${record.noteId}:${id}`
  return writeClientState(ctx.tx, name, JSON.stringify(kept))
}

/**
 * Lets somebody else's note begin again from what the server has. After it was put back to an older
 * state, it takes what others wrote from the owner's devices alone, and without that nothing that
 * was written here since. So all of the person's own words that it lacks are kept.
 */
export async function beginFromServer(
  ctx: WriteContext,
  noteId: NoteId,
  serverState: Uint8Array,
): Promise<void> {
  const { confirmed, updates } = await readStoredDocument(ctx.tx, noteId)
  const document = documentOf([...confirmed, ...updates.map(({ bytes }) => bytes)])
  const known = documentOf(confirmed)
  const reason = 'server_restored'
  await keepTypedText(ctx, { noteId, reason, document, updates })

  const lost = Y.encodeStateAsUpdate(known, Y.encodeStateVectorFromUpdate(serverState))
  const others = await writerIdsOfOthers(ctx, noteId)
  const ownLost = Y.decodeUpdate(lost).structs.filter(({ id }) => !others.has(id.client))
  const body = textOfStructs(known.getText('body'), ownLost)
  if (body !== '') {
    await keepRecord(ctx, ctx.newId(), { noteId, reason, title: textsOf(known).title, body })
  }

  const server = documentOf([serverState])
  await ctx.tx.execute(Sql`DELETE FROM note_text_updates WHERE item_id = ?`, [noteId])
  await ctx.upsert(note_text_docs, { item_id: noteId, state: serverState, updated_at: ctx.now })
  await forgetDownloadedDocument(ctx, noteId)
  await showTexts(ctx, noteId, textsOf(server))
  for (const one of [document, known, server]) one.destroy()
}

/** Numbers that nobody is known to have used may be the person's own, from just before the loss. */
async function writerIdsOfOthers({ tx, userId }: WriteContext, noteId: NoteId) {
  const rows = await tx.getAll<{ id: number }>(
    Sql`SELECT value AS id FROM note_people_actions, json_each(writer_ids)
    WHERE note_id = ? AND user_id <> ?`,
    [noteId, userId],
  )
  return new Set(rows.map(({ id }) => id))
}

/** All that is kept, or only what was typed in one note. The oldest first. */
export function keptTextsRead(
  userId: AccountId,
  noteId?: NoteId,
): Read<{ name: string; value: string }> {
  const names = noteId === undefined ? prefixOf(userId) : `${prefixOf(userId)}${noteId}:`
  return makeRead(Sql`SELECT name, value FROM client_state WHERE name GLOB ? ORDER BY name`, [
    `${names}*`,
  ])
}

/** A record that can't be read is shown as it stands: there may be words in it. */
export function keptTextsOf(records: readonly { name: string; value: string }[]): KeptText[] {
  return records.map(({ name, value }) => {
    const record = keptTextSchema.safeParse(parsedJson(value)).data
    if (record) return { name, ...record }
    const noteId = name.split(':')[2] ?? ''
    return { name, noteId, reason: null, title: '', body: value, createdAt: '' }
  })
}

export function discardKeptText(
  ctx: WriteContext,
  { name }: Pick<KeptText, 'name'>,
): Promise<void> {
  return removeClientState(ctx.tx, name)
}

/** Makes a note of the person's own from them. */
export async function keepTextAsOwnNote(
  ctx: WriteContext,
  kept: Pick<KeptText, 'name' | 'title' | 'body'>,
): Promise<NoteId> {
  const { id } = await makeNote(ctx, noteFromTexts(kept))
  await checklistForNewNote(ctx, id)
  await discardKeptText(ctx, kept)
  return id
}
