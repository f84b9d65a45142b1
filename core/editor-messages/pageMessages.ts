import { z } from 'zod'
import { FORMAT_COMMANDS } from './phoneMessages'

/** Binary values travel as base64. */
const bytes = z.base64()
/** A spot in the note's text that stays with it while others write. */
const spot = z.record(z.string(), z.unknown())
const offset = z.int().nonnegative()

const pastedFileSchema = z.object({
  name: z.string(),
  type: z.string(),
  /**
   * Browsers hand over the file itself: as text, no film would fit. From a phone's web view comes
   * base64, too long to check it as `bytes`.
   */
  data: z.string().or(z.instanceof(Blob)),
  /** Of a file that was copied in another note, and comes without data. */
  copyOf: z.string().optional(),
})

const pastedFragmentSchema = z.object({
  markdown: z.string(),
  images: z.array(
    z.object({
      from: z.number(),
      to: z.number(),
      fileIndex: z.number(),
      fallback: z.string(),
      title: z.string().optional(),
    }),
  ),
  /** False when the paste holds nothing but files. */
  hasContent: z.boolean(),
})

/** Everything that the editor page tells the app. */
const pageMessageSchema = z.discriminatedUnion('type', [
  z.object({ type: z.literal('ready'), version: z.number() }),
  z.object({ type: z.literal('drawn'), noteId: z.string() }),
  z.object({ type: z.literal('update'), update: bytes }),
  z.object({ type: z.literal('awareness'), update: bytes }),
  z.object({ type: z.literal('focus'), focused: z.boolean() }),
  z.object({ type: z.literal('read-result'), requestId: z.string() }),
  z.object({
    type: z.literal('format'),
    active: z.array(z.enum(FORMAT_COMMANDS)),
    disabled: z.array(z.enum(FORMAT_COMMANDS)),
    /** Where the link at the caret leads. */
    href: z.string().nullable(),
  }),
  /** The key that makes a link. */
  z.object({ type: z.literal('link-ask') }),
  /** Offsets count UTF-16 units of the note's stored text. */
  z.object({
    type: z.literal('selection'),
    start: offset,
    end: offset,
    text: z.string(),
    /** Of its start, which others may move. */
    spot,
    /** Of the caret. */
    place: spot,
  }),
  z.object({
    type: z.literal('paste'),
    place: spot,
    files: z.array(pastedFileSchema),
    fragment: pastedFragmentSchema,
  }),
  /** A picture has come into sight. */
  z.object({ type: z.literal('picture-ask'), id: z.string() }),
  z.object({ type: z.literal('link-press'), href: z.string() }),
  /** A finger stays on it. */
  z.object({ type: z.literal('link-hold'), href: z.string() }),
  /** `at` lies within the date's words. */
  z.object({ type: z.literal('date-press'), at: offset }),
  z.object({ type: z.literal('thing-press'), id: z.string() }),
  /** `key` names the tag or button of the section. */
  z.object({ type: z.literal('section-press'), id: z.string(), key: z.string() }),
  /** The key, which closes what the note stands in. */
  z.object({ type: z.literal('escape') }),
  z.object({ type: z.literal('scroll'), offset: z.number(), isPastTitle: z.boolean() }),
  /** Of all that is written, with what stands over it. */
  z.object({ type: z.literal('body-measure'), height: z.number() }),
])

export type PageMessage = z.infer<typeof pageMessageSchema>
export type PastedFragment = z.infer<typeof pastedFragmentSchema>
export type PastedFile = z.infer<typeof pastedFileSchema>

/** Null for anything that isn't one of the page's messages, whole and in form. */
export function parsePageMessage(value: unknown): PageMessage | null {
  return pageMessageSchema.safeParse(value).data ?? null
}
