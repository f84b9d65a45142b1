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

/** Words that the server has read for a note, ready to be kept in it. */
export type TextToKeep = {
  /** How people ask for all of them. */
  wish:
    | 'whole page'
    | 'caption'
    | 'words in the image'
    | 'words in the file'
    | 'key points'
    | 'whole transcript'
  from: OfferSource
  blocks: OfferBlock[]
}

export function textsToKeep(rows: AccountRows, files: StoredFiles, noteId: NoteId): TextToKeep[] {
  const source = sourceOf(rows, noteId)
  const summary = sourceSummarySchema.safeParse(parsed(source?.summary)).data
  const transcript = sourceTranscriptSchema.safeParse(parsed(source?.transcript)).data
  const imageText = imageTextSchema.array().safeParse(parsed(source?.image_text)).data ?? []
  const page = parsed(source && rows.find(source_words, noteId)?.blocks) as PageBlock[] | null
  const read = files.ofNote(rows.account, noteId).map(({ id, announced }) => ({
    isPicture: announced?.kind === 'image',
    blocks: paragraphs(rows.find(file_words, id)?.words),
  }))
  const spoken = rows.where(recordings, Sql`"item_id" = ? AND "deleted_at" IS NULL`, noteId)
  const from = offerSourceOf(source?.kind ?? null)

  const found: TextToKeep[] = [
    { wish: 'whole page', from, blocks: page ?? [] },
    { wish: 'caption', from, blocks: paragraphs(source?.caption) },
    {
      wish: 'words in the image',
      from: 'image',
      blocks: [
        ...imageText.flatMap(({ markdown }) => paragraphs(markdown)),
        ...read.filter(({ isPicture }) => isPicture).flatMap(({ blocks }) => blocks),
      ],
    },
    {
      wish: 'words in the file',
      from: 'page',
      blocks: read.filter(({ isPicture }) => !isPicture).flatMap(({ blocks }) => blocks),
    },
    {
      wish: 'key points',
      from,
      blocks: (summary?.keyPoints ?? []).map(({ text }) => ({ type: 'list_item', text })),
    },
    {
      wish: 'whole transcript',
      from: source ? from : 'recording',
      blocks: [
        ...(transcript?.paragraphs ?? []).flatMap(({ text }) => paragraphs(text)),
        ...spoken.flatMap(({ transcript_text: text }) => paragraphs(text)),
      ],
    },
  ]
  return found.filter(({ blocks }) => blocks.length > 0)
}

function paragraphs(text: string | null | undefined): OfferBlock[] {
  const parts = (text ?? '').split(/\n+/).map((part) => part.trim())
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
