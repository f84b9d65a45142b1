import type { NoteId } from '@fendles/core/ids/recordId'
import { recordings } from '@fendles/core/schema/noteTables'
import { Sql } from '@fendles/core/schema/sql'
import type { OfferBlock, offerSourceSchema } from '@fendles/core/wire/keepOffers'
import {
  imageTextSchema,
  sourceSummarySchema,
  sourceTranscriptSchema,
} from '@fendles/core/wire/noteSource'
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

/** Once a note's files have more text than this, the remaining files are ignored. */
const MAX_FILES_LENGTH = 5_000_000

export function textsToKeep(rows: AccountRows, files: StoredFiles, noteId: NoteId): TextToKeep[] {
  const source = sourceOf(rows, noteId)
  const summary = sourceSummarySchema.safeParse(parsed(source?.summary)).data
  const transcript = sourceTranscriptSchema.safeParse(parsed(source?.transcript)).data
  const imageText = imageTextSchema.array().safeParse(parsed(source?.image_text)).data ?? []
  const page = parsed(source && rows.find(source_words, noteId)?.blocks) as PageBlock[] | null
  const inPictures: string[] = []
  const inFiles: string[] = []
  let length = 0
  for (const { id, announced } of files.ofNote(rows.account, noteId)) {
    if (length > MAX_FILES_LENGTH) break
    const text = rows.find(file_words, id)?.words ?? ''
    length += text.length
    if (announced?.kind === 'image') inPictures.push(text)
    else inFiles.push(text)
  }
  const noteRecordings = rows.where(recordings, Sql`"item_id" = ? AND "deleted_at" IS NULL`, noteId)
  const from = offerSourceOf(source?.kind ?? null)

  return [
    inBlocks({ name: 'whole page', from }, page ?? []),
    inWords({ name: 'caption', from }, [source?.caption]),
    inWords({ name: 'words in the image', from: 'image' }, [
      ...imageText.map(({ markdown }) => markdown),
      ...inPictures,
    ]),
    inWords({ name: 'words in the file', from: 'page' }, inFiles),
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

type Origin = Pick<TextToKeep, 'name' | 'from'>

function inBlocks(origin: Origin, blocks: OfferBlock[]): TextToKeep {
  return { ...origin, text: blocks.map(({ text }) => text).join('\n'), blocks }
}

function inWords(origin: Origin, texts: readonly (string | null | undefined)[]): TextToKeep {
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
