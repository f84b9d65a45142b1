import { z } from 'zod'
import { FORMAT_COMMANDS } from './phoneMessages'

const bytes = z.base64()
/** A position in the note's text that is found again after others have edited the text. */
const spot = z.record(z.string(), z.unknown())
const offset = z.int().nonnegative()

const pastedFileSchema = z.object({
  name: z.string(),
  type: z.string(),
  /**
   * A `Blob` in browsers. Base64 on phones, where web views can only send strings. The string is
   * too long to validate with `bytes`.
   */
  data: z.string().or(z.instanceof(Blob)),
  /** The file's id, if it was copied from a note. `data` is then empty. */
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
  /** False if only files were pasted. */
  hasContent: z.boolean(),
})

/** All messages from the editor page to the app. */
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
    /** The address of the link at the caret. */
    href: z.string().nullable(),
  }),
  /** The keyboard shortcut for adding a link. */
  z.object({ type: z.literal('link-ask') }),
  /** Offsets are in UTF-16 units of the note's stored text. */
  z.object({
    type: z.literal('selection'),
    start: offset,
    end: offset,
    text: z.string(),
    /** The same position as `start`, but still correct after others have edited the text. */
    spot,
    /** The position of the caret. */
    place: spot,
  }),
  z.object({
    type: z.literal('paste'),
    place: spot,
    files: z.array(pastedFileSchema),
    fragment: pastedFragmentSchema,
  }),
  /** An image has become visible and needs its data. */
  z.object({ type: z.literal('picture-ask'), id: z.string() }),
  z.object({ type: z.literal('link-press'), href: z.string() }),
  z.object({ type: z.literal('link-hold'), href: z.string() }),
  /** `at` is the date's offset in the note's text. */
  z.object({ type: z.literal('date-press'), at: offset }),
  z.object({ type: z.literal('thing-press'), id: z.string() }),
  /** A press on a tag, button or file above or below the note's text. `key` says which one. */
  z.object({ type: z.literal('section-press'), id: z.string(), key: z.string() }),
  /** The Escape key. Closes the format panel or, if that isn't open, leaves the text. */
  z.object({ type: z.literal('escape') }),
  z.object({ type: z.literal('scroll'), offset: z.number(), isPastTitle: z.boolean() }),
  /** How far the end of the text is from the top of the page, including the title and date above the text. */
  z.object({ type: z.literal('body-measure'), height: z.number() }),
])

export type PageMessage = z.infer<typeof pageMessageSchema>
export type PastedFragment = z.infer<typeof pastedFragmentSchema>
export type PastedFile = z.infer<typeof pastedFileSchema>

export function parsePageMessage(value: unknown): PageMessage | null {
  return pageMessageSchema.safeParse(value).data ?? null
}
