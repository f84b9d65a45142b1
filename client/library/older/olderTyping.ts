import { idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { linkOnlyBody } from '@fendles/core/links/linkOnlyBody'
import { notes } from '@fendles/core/schema/notes'
import { quoteText, Sql } from '@fendles/core/schema/sql'
import { diffToEdits } from '@fendles/core/text-merge/diffToEdits'
import { planMerge } from '@fendles/core/text-merge/merge'
import { bytesOfBase64 } from '@fendles/core/values/base64'
import { groupBy } from '@fendles/core/values/groupBy'
import { z } from 'zod'
import { documentOf, type NoteTexts, textsOf } from '../../writes/note-document/storedDocument'
import { makeNote } from '../../writes/notes/makeNote'
import { noteFromTexts } from '../../writes/notes/unfinishedNote'
import type { WriteContext } from '../../writes/runWrite'
import { olderRowsBy } from '../stored/olderRows'
import type { OlderDraft } from './olderDrafts'
import { forEachPage, type OlderFile } from './olderLibrary'

/**
 * The older app stored typed text under keys that begin with this, followed by the note's id and
 * "base", "update" or "carried".
 */
export const TYPING_PREFIX = 'phone-editor:'

type LogRecord = { key: string; value: string }

/** A note's text before (`base`) and after (`typed`) the typing. */
type Typing = { noteId: NoteId; typed: NoteTexts; base: NoteTexts }

type Note = { title: string | null; content: string; source_url: string | null }

/**
 * Sends typed text that the older app may not have added to its notes yet. Returns the number of notes for which this
 * failed.
 */
export async function migrateTyping(
  ctx: WriteContext,
  file: OlderFile,
  drafts: readonly OlderDraft[],
): Promise<number> {
  let lost = 0
  for (const log of await readLogs(file)) {
    if (!(await migrateLog(ctx, log, { file, drafts }))) lost += 1
  }
  return lost
}

/** The number of notes with typed text that may not have been added to them yet. */
export async function countOlderTyping(file: OlderFile): Promise<number> {
  return (await readLogs(file)).filter((log) => readTyping(log) !== 'nothing new').length
}

/** Returns the records of each note. */
async function readLogs(file: OlderFile): Promise<LogRecord[][]> {
  const records: LogRecord[] = []
  const isTyping = Sql`key GLOB ${quoteText(`${TYPING_PREFIX}*`)}`
  await forEachPage(file, { table: 'sync_state', where: isTyping }, (rows) => {
    for (const { key, value } of rows) records.push({ key: String(key), value: String(value) })
  })
  return [...groupBy(records, ({ key }) => key.split(':', 2).join(':')).values()]
}

/** Returns false if the typed text is lost. */
async function migrateLog(
  ctx: WriteContext,
  log: LogRecord[],
  { file, drafts }: { file: OlderFile; drafts: readonly OlderDraft[] },
): Promise<boolean> {
  const typing = readTyping(log)
  if (typing === 'nothing new') return true
  if (typing === 'unreadable') return false
  const { noteId } = typing
  const sql = Sql`SELECT title, content, source_url FROM items WHERE id = ? AND deleted_at IS NULL`
  const note = await ctx.tx.get<Note>(sql, [noteId])
  if (note) {
    await sendTyping(ctx, typing, note)
    return true
  }
  const draft = drafts.find((draft) => draft.noteId === noteId)
  if (draft) {
    const { title, body } = typing.typed
    const texts = { title: title || draft.title, body: body || draft.body }
    await makeNote(ctx, { id: noteId, ...noteFromTexts(texts) })
    return true
  }
  // The new library doesn't have the note. If the older one does, the note was deleted. If not, it
  // is someone else's, and the typed text is lost.
  const ofNote = { table: notes, column: 'id', values: [noteId] }
  return (await olderRowsBy(file, ofNote)).length > 0
}

const baseSchema = z.object({
  base: z.string(),
  titleBase: z.string().catch(''),
  state: z.string(),
})

function readTyping(log: LogRecord[]): Typing | 'nothing new' | 'unreadable' {
  const ofKind = (kind: string) => log.filter(({ key }) => key.split(':')[2] === kind)
  const updates = ofKind('update').sort((a, b) => (a.key < b.key ? -1 : 1))
  const [carried] = ofKind('carried')
  // An older build added this text to the note, but was killed before it removed the records.
  if (carried && carried.value === updates.map(({ key }) => key).join('\n')) return 'nothing new'
  try {
    const { base, titleBase, state } = baseSchema.parse(JSON.parse(ofKind('base')[0]?.value ?? ''))
    const parts = [state, ...updates.map(({ value }) => value)]
    const typed = textsOf(documentOf(parts.map(bytesOfBase64)))
    const isNew = addsText(base, typed.body) || addsText(titleBase, typed.title)
    const noteId = idFrom<NoteId>(decodeURIComponent(log[0]?.key.split(':')[1] ?? ''))
    return isNew ? { noteId, typed, base: { title: titleBase, body: base } } : 'nothing new'
  } catch {
    return 'unreadable'
  }
}

async function sendTyping(
  ctx: WriteContext,
  { noteId, typed, base }: Typing,
  note: Note,
): Promise<void> {
  const changes = { client_updated_at: ctx.now, updated_at: ctx.now }

  // The editor showed a note that contains only a link as an empty note.
  const isLink = base.body === '' && linkOnlyBody(note.content, note.source_url)
  const contentBase = isLink ? note.content : base.body
  if (addsText(contentBase, typed.body)) {
    const { result: content } = planMerge(contentBase, note.content, typed.body)
    await ctx.update(notes, noteId, { content, ...changes })
    // The server merges the typed text into its version of the note, which may be newer than this device's.
    const payload = { content: typed.body, contentBase }
    await ctx.queue({ entity: 'item', entityId: noteId, op: 'upsert', payload })
  }

  if (!addsText(base.title, typed.title)) return
  const title = planMerge(base.title, note.title ?? '', typed.title)
  // If the note's title has changed too, keep it and drop the typed one, because a note has only one title.
  if (title.keptBoth + title.keptOther > 0) return
  await ctx.update(notes, noteId, { title: title.result, ...changes })
  const payload = { title: typed.title, titleBase: base.title }
  await ctx.queue({ entity: 'item', entityId: noteId, op: 'upsert', payload })
}

function addsText(base: string, typed: string): boolean {
  return diffToEdits(base, typed).some(({ insert }) => insert !== '')
}
