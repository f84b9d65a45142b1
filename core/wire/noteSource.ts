import { z } from 'zod'
import { storedMediaSchema } from './storedMedia'

export const sourceKindSchema = z.enum([
  'video',
  'audio',
  'image_post',
  'carousel',
  'thread',
  'article',
  'website',
  'file',
  'profile',
])

export type SourceKind = z.infer<typeof sourceKindSchema>

const sourceFailureSchema = z.enum([
  'login_required',
  'private',
  'not_found',
  'blocked',
  'timeout',
  'unsupported',
  'too_large',
  'unreadable',
])

export type SourceFailure = z.infer<typeof sourceFailureSchema>

const text = z.string().nullable().default(null).catch(null)
const seconds = z.number().nonnegative().nullable().default(null).catch(null)
const listOf = <Entry extends z.ZodType>(entry: Entry) => z.array(entry).default([]).catch([])

export const sourceAuthorSchema = z.object({ name: text, handle: text })

export type SourceAuthor = z.infer<typeof sourceAuthorSchema>

export const sourceMediaSchema = storedMediaSchema.extend({ id: z.string() })

export type SourceMedia = z.infer<typeof sourceMediaSchema>

export const sourceTranscriptSchema = z.object({
  /** Where the transcript comes from. A model that watches a video can be wrong about words and times. */
  from: z.enum(['captions', 'speech', 'video_model']).catch('speech'),
  speakers: listOf(z.object({ id: z.string(), name: text })),
  chapters: listOf(z.object({ title: z.string(), startSec: z.number() })),
  paragraphs: listOf(
    z.object({
      text: z.string(),
      startSec: seconds,
      speakerId: text,
      chapterIndex: z.int().nonnegative().nullable().default(null).catch(null),
    }),
  ),
  /** False if the transcript stops at `stopsAtSec`, before the end of the source. */
  complete: z.boolean().catch(true),
  stopsAtSec: seconds,
  /** One paragraph for each paragraph of the original. */
  translation: z
    .object({ language: text, paragraphs: z.array(z.object({ text: z.string() })) })
    .nullable()
    .default(null)
    .catch(null),
})

export type SourceTranscript = z.infer<typeof sourceTranscriptSchema>

export const imageTextSchema = z.object({
  mediaIndex: z.int().nonnegative(),
  markdown: z.string(),
})

export type ImageText = z.infer<typeof imageTextSchema>

export const sourceSummarySchema = z.object({
  /** False if only the beginning of the source was summarized. */
  complete: z.boolean().catch(true),
  /** One or two sentences. */
  gist: text,
  keyPoints: listOf(z.object({ text: z.string(), startSec: seconds })),
})

export type SourceSummary = z.infer<typeof sourceSummarySchema>

/** The page, video or file a note was made from. Its row has the note's id. */
export const noteSourceSchema = z.object({
  /** Null if the kind isn't known, for example because a social media post hasn't been read yet. */
  kind: sourceKindSchema.nullable().catch(null),
  /** "web" for ordinary sites. */
  platform: z.string().catch('web'),
  url: z.string().catch(''),
  author: sourceAuthorSchema.nullable().catch(null),
  title: text,
  /** The text of a post, or a page's description of itself. */
  caption: text,
  /** A video's poster image comes right after the video. */
  media: listOf(sourceMediaSchema),
  durationSec: seconds,
  readStatus: z.enum(['reading', 'read', 'partial', 'failed']).catch('read'),
  failureCode: sourceFailureSchema.nullable().catch('unreadable'),
  transcript: sourceTranscriptSchema.nullable().catch(null),
  imageText: listOf(imageTextSchema),
  summary: sourceSummarySchema.nullable().catch(null),
  /** Changes each time the source is read. */
  updatedAt: z.string(),
})

export type NoteSource = z.infer<typeof noteSourceSchema>

export const ARTICLE_HEADING = '## '

/** The text of the note's linked page. Paragraphs are separated by blank lines. */
export const sourceTextSchema = z.object({ text: z.string().nullable() })
