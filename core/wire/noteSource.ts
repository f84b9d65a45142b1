import { z } from 'zod'
import { storedMediaSchema } from './storedMedia'

/** What a note can have been made from. A post that is none of these has no kind. */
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

/** Why a source couldn't be read. */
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

/** What is said in a video or recording. */
export const sourceTranscriptSchema = z.object({
  /** A model that watches a video can be wrong about what was said, and when. */
  from: z.enum(['captions', 'speech', 'video_model']).catch('speech'),
  speakers: listOf(z.object({ id: z.string(), name: text })),
  chapters: listOf(z.object({ title: z.string(), startSec: z.number() })),
  paragraphs: listOf(
    z.object({
      text: z.string(),
      startSec: seconds,
      speakerId: text,
      /** Its place in `chapters`. */
      chapterIndex: z.int().nonnegative().nullable().default(null).catch(null),
    }),
  ),
  /** False where the words stop before the source does, at `stopsAtSec`. */
  complete: z.boolean().catch(true),
  stopsAtSec: seconds,
  /** One paragraph for each of the original's. */
  translation: z
    .object({ language: text, paragraphs: z.array(z.object({ text: z.string() })) })
    .nullable()
    .default(null)
    .catch(null),
})

export type SourceTranscript = z.infer<typeof sourceTranscriptSchema>

/** The words read in one picture. */
export const imageTextSchema = z.object({
  /** The picture's place in `media`. */
  mediaIndex: z.int().nonnegative(),
  markdown: z.string(),
})

export type ImageText = z.infer<typeof imageTextSchema>

export const sourceSummarySchema = z.object({
  /** False where it stops before the source does. */
  complete: z.boolean().catch(true),
  /** What the source says, in a sentence or two. */
  gist: text,
  keyPoints: listOf(z.object({ text: z.string(), startSec: seconds })),
})

export type SourceSummary = z.infer<typeof sourceSummarySchema>

/** The page, video or file that a note was made from. Its row has the note's id. */
export const noteSourceSchema = z.object({
  kind: sourceKindSchema.nullable().catch(null),
  /** "web" for a plain site. */
  platform: z.string().catch('web'),
  url: z.string().catch(''),
  author: sourceAuthorSchema.nullable().catch(null),
  title: text,
  /** The words of a post, or what a page says of itself. */
  caption: text,
  /** A poster stands right behind its video. */
  media: listOf(sourceMediaSchema),
  durationSec: seconds,
  readStatus: z.enum(['reading', 'read', 'partial', 'failed']).catch('read'),
  failureCode: sourceFailureSchema.nullable().catch('unreadable'),
  transcript: sourceTranscriptSchema.nullable().catch(null),
  imageText: listOf(imageTextSchema),
  summary: sourceSummarySchema.nullable().catch(null),
  /** Changes with every reading. */
  updatedAt: z.string(),
})

export type NoteSource = z.infer<typeof noteSourceSchema>

/** Headings of an article begin with it. */
export const ARTICLE_HEADING = '## '

/** What the server keeps of the words of a note's page, paragraphs parted by blank lines. */
export const sourceWordsSchema = z.object({ text: z.string().nullable() })
