import type { NoteId } from '@fendles/core/ids/recordId'
import { recordings } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import { groupBy } from '@fendles/core/values/groupBy'
import type { OfferBlock, offerSourceSchema } from '@fendles/core/wire/keepOffers'
import {
  imageTextSchema,
  sourceSummarySchema,
  sourceTranscriptSchema,
} from '@fendles/core/wire/noteSource'
import type { FoundFile } from '@fendles/core/wire/search'
import type { z } from 'zod'
import type { StoredFiles } from '../files/storedFiles'
import type { PageBlock } from '../links/linkReading'
import type { AccountRows } from '../storage/accountRows'
import { file_words, source_words } from '../storage/serverTables'
import { sourceOf } from './sourceRows'

type OfferSource = z.infer<typeof offerSourceSchema>

/** A text that the server has read for a note and that can be added to the note. */
export type TextToKeep = {
  /** People can ask for the whole text by this name, instead of describing a part of it. */
  name:
    | 'whole page'
    | 'caption'
    | 'words in the image'
    | 'words in the file'
    | 'key points'
    | 'whole transcript'
  from: OfferSource
  text: string
  readonly blocks: OfferBlock[]
}

/** `file` is the picture or document that the text is from. */
export type ReadText = TextToKeep & { file?: ReadFile }

type ReadFile = Pick<FoundFile, 'id' | 'name'> & {
  /** The offset at which each page begins. Empty for files without pages. */
  pageStarts: number[]
}

/** Once a note's files have more text than this, the remaining files are ignored. */
const MAX_FILES_LENGTH = 5_000_000

/** Joins the texts of all documents, and those of all pictures. */
export function textsToKeep(rows: AccountRows, files: StoredFiles, noteId: NoteId): TextToKeep[] {
  const byName = groupBy(readTexts(rows, files, noteId), ({ name }) => name)
  return [...byName].flatMap(([name, texts]) => {
    const [first, another] = texts
    if (!first || !another) return texts
    const all = texts.map(({ text }) => text)
    return inWords({ name, from: first.from }, all)
  })
}

/** Each file has a text of its own, so that a search match can name the file. */
export function readTexts(rows: AccountRows, files: StoredFiles, noteId: NoteId): ReadText[] {
  const source = sourceOf(rows, noteId)
  const summary = sourceSummarySchema.safeParse(parsed(source?.summary)).data
  const transcript = sourceTranscriptSchema.safeParse(parsed(source?.transcript)).data
  const imageText = imageTextSchema.array().safeParse(parsed(source?.image_text)).data ?? []
  const page = parsed(source && rows.find(source_words, noteId)?.blocks) as PageBlock[] | null
  const inPictures: ReadText[] = []
  const inFiles: ReadText[] = []
  let length = 0
  for (const { id, announced } of files.ofNote(rows.account, noteId)) {
    if (length > MAX_FILES_LENGTH) break
    const { words = '', pages = null } = rows.find(file_words, id) ?? {}
    length += words.length
    if (announced?.kind === 'image') {
      const file = { id, name: null, pageStarts: [] }
      inPictures.push(inWords({ name: 'words in the image', from: 'image', file }, [words]))
    } else {
      // Documents count as pages, because offers have no source of their own for them.
      const pageStarts = (parsed(pages) ?? []) as number[]
      const file = { id, name: announced?.filename ?? null, pageStarts }
      inFiles.push(inWords({ name: 'words in the file', from: 'page', file }, [words]))
    }
  }
  const noteRecordings = rows.where(recordings, Sql`"item_id" = ? AND "deleted_at" IS NULL`, noteId)
  const from = offerSourceOf(source?.kind ?? null)

  return [
    inBlocks({ name: 'whole page', from }, page ?? []),
    inWords({ name: 'caption', from }, [source?.caption]),
    inWords(
      { name: 'words in the image', from: 'image' },
      imageText.map(({ markdown }) => markdown),
    ),
    ...inPictures,
    ...inFiles,
    inBlocks(
      { name: 'key points', from },
      (summary?.keyPoints ?? []).map(({ text }) => ({ type: 'list_item', text })),
    ),
    inWords({ name: 'whole transcript', from: source ? from : 'recording' }, [
      ...(transcript?.paragraphs ?? []).map(({ text }) => text),
      ...noteRecordings.map(({ transcript_text: text }) => text),
    ]),
  ].filter(({ text }) => text.trim() !== '')
}

type Origin = Pick<ReadText, 'name' | 'from' | 'file'>

function inBlocks(origin: Origin, blocks: OfferBlock[]): ReadText {
  return { ...origin, text: blocks.map(({ text }) => text).join('\n'), blocks }
}

function inWords(origin: Origin, texts: readonly (string | null | undefined)[]): ReadText {
  const text = texts.filter(Boolean).join('\n')
  return {
    ...origin,
    text,
    // Computed only when needed, because a book has tens of thousands of blocks.
    get blocks() {
      return paragraphs(text)
    },
  }
}

function paragraphs(text: string): OfferBlock[] {
  const parts = text.split(/\n+/).map((part) => part.trim())
  return parts.filter(Boolean).map((part) => ({ type: 'paragraph', text: part }))
}

function parsed(json: string | null | undefined): unknown {
  return json ? JSON.parse(json) : null
}

function offerSourceOf(kind: string | null): OfferSource {
  if (kind === 'video') return 'video'
  if (kind === 'audio') return 'recording'
  return kind === 'article' || kind === 'website' ? 'page' : 'post'
}
