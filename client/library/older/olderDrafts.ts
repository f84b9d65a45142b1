import { derivedId } from '@fendles/core/ids/derivedId'
import { type NoteId, noteIdSchema } from '@fendles/core/ids/recordId'
import { quoteText, Sql } from '@fendles/core/schema/sql'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { z } from 'zod'
import { readLibraryFact, writeLibraryFact } from '../../database/libraryFactTable'
import type { SqlRow } from '../../database/port'
import { makeNote } from '../../writes/notes/makeNote'
import { noteFromTexts } from '../../writes/notes/unfinishedNote'
import type { WriteContext } from '../../writes/runWrite'
import { forEachPage, type OlderFile } from './olderLibrary'

export const DRAFT_PREFIX = 'phone-new-note:'

/** The prefix of records that only point to a draft. */
const MARK_PREFIX = `${DRAFT_PREFIX}waiting:`

const pathSchema = z.string().nullish()

const draftSchema = z.object({
  noteId: noteIdSchema,
  title: z.string().catch(''),
  body: z.string().catch(''),
  attachments: z
    .array(
      z.object({
        pickId: z.string(),
        attachment: z.object({ mediaType: z.string() }).nullish(),
        original: z.object({ mime: z.string(), filePath: pathSchema }).nullish(),
        video: z.object({ filePath: pathSchema }).nullish(),
      }),
    )
    .catch([]),
  takes: z.array(z.object({ recordingId: z.string(), path: z.string() })).catch([]),
  attachmentIds: z.record(z.string(), z.string()).catch({}),
})

/** A new note that was never saved. Some of its text may be stored separately, see `olderTyping.ts`. */
export type OlderDraft = {
  /** In `sync_state`. */
  rowid: SqlRow[string] | undefined
  noteId: NoteId
  title: string
  body: string
  files: DraftFile[]
}

/** `data`: the JSON path of the file's base64 content, if the draft itself contains it. */
type DraftFile = { isSound: boolean; details: SqlRow; data: string | null }

export async function readOlderDrafts(file: OlderFile): Promise<OlderDraft[]> {
  const drafts: OlderDraft[] = []
  const where = Sql`key GLOB ${quoteText(`${DRAFT_PREFIX}*`)} AND key NOT GLOB ${quoteText(`${MARK_PREFIX}*`)}`
  await forEachPage(file, { table: 'sync_state', where }, (rows) => {
    for (const { value, __rowid: rowid } of rows) {
      const draft = draftSchema.safeParse(parsedJson(value)).data
      if (draft) drafts.push({ ...draft, rowid, files: filesIn(draft) })
    }
  })
  return drafts
}

function filesIn(draft: z.infer<typeof draftSchema>): DraftFile[] {
  const { noteId: item_id, attachments, attachmentIds, takes } = draft
  const sounds = takes.map(({ recordingId: id, path }) => {
    return { isSound: true, details: { id, item_id, path }, data: null }
  })
  const picked = attachments.map(({ pickId, attachment, original, video }, index) => {
    const id = attachmentIds[pickId] ?? derivedId(`${item_id} ${pickId}`)
    const mime = attachment?.mediaType ?? original?.mime ?? null
    const path = original?.filePath ?? video?.filePath ?? null
    const data = `$.attachments[${index}].${attachment ? 'attachment.data' : 'original.base64'}`
    return { isSound: false, details: { id, item_id, mime, path }, data: path ? null : data }
  })
  return [...sounds, ...picked]
}

/** Even older builds stored the unsaved note under this name, as plain text. */
const UNSENT_TEXT = 'pref_capture_draft_unsent'

/** Saves drafts as ordinary notes, unless they are saved already. Their files are migrated separately. */
export async function saveOlderDrafts(ctx: WriteContext, drafts: OlderDraft[]): Promise<void> {
  const text = await readLibraryFact(ctx.tx, UNSENT_TEXT)
  if (text?.trim()) await makeNote(ctx, { content: text })
  await writeLibraryFact(ctx.tx, UNSENT_TEXT, null)
  for (const { noteId, files, ...texts } of drafts) {
    const isEmpty = `${texts.title}${texts.body}`.trim() === '' && files.length === 0
    const isSaved = await ctx.tx.get(Sql`SELECT 1 FROM items WHERE id = ?`, [noteId])
    if (!isEmpty && !isSaved) await makeNote(ctx, { id: noteId, ...noteFromTexts(texts) })
  }
}
