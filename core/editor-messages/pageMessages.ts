import { z } from 'zod'
import { FORMAT_COMMANDS } from './phoneMessages'
import { readingPlaceSchema } from './readingPlace'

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
})

const fileInPastedTextSchema = pastedFileSchema.extend({
  /** The id in the file's link, under which the app stores the file. */
  id: z.string(),
  /** The id of another note's file, if this is a copy of it. `data` is then empty. */
  copyOf: z.string().optional(),
})
const expectedFileSchema = fileInPastedTextSchema.omit({ data: true })

/** All messages from the editor page to the app. */
const pageMessageSchema = z.discriminatedUnion('type', [
  z.object({ type: z.literal('ready'), version: z.number() }),
  /** The answer to "open". */
  z.object({ type: z.literal('drawn'), noteId: z.string() }),
  z.object({ type: z.literal('update'), update: bytes }),
  /** Where the person's caret is, for others who have the note open. */
  z.object({ type: z.literal('awareness'), update: bytes }),
  z.object({ type: z.literal('focus'), focused: z.boolean() }),
  /** The answer to "read". Everything typed until then has been sent in "update". */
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
  /** Letters for the link sheet, typed before it had the focus. */
  z.object({ type: z.literal('link-typed'), text: z.string() }),
  /** Offsets are in UTF-16 units of the note's stored text. */
  z.object({
    type: z.literal('selection'),
    start: offset,
    end: offset,
    text: z.string(),
    /** The same position as `start`, but still correct after others have edited the text. */
    spot,
    /** The position of the caret. Null if the person hasn't placed it yet. */
    place: spot.nullable(),
  }),
  /** Files were pasted or dropped at `place`. The app stores them and inserts links to them there. */
  z.object({ type: z.literal('paste'), place: spot, files: z.array(pastedFileSchema) }),
  /**
   * The text that is pasted next contains links to these files. Their content follows in "store-files", because it would
   * delay the text.
   */
  z.object({ type: z.literal('expect-files'), files: z.array(expectedFileSchema) }),
  z.object({ type: z.literal('store-files'), files: z.array(fileInPastedTextSchema) }),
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
  /** Ctrl+Z or Cmd+Z on a tag, button or file. Presses the "Undo" button of the app's message. */
  z.object({ type: z.literal('undo') }),
  z.object({
    type: z.literal('scroll'),
    offset: z.number(),
    isPastTitle: z.boolean(),
    place: readingPlaceSchema,
  }),
  /** How far the end of the text is from the top of the page, including the title and date above the text. */
  z.object({ type: z.literal('body-measure'), height: z.number() }),
])

export type PageMessage = z.infer<typeof pageMessageSchema>
export type PastedFile = z.infer<typeof pastedFileSchema>
export type ExpectedFile = z.infer<typeof expectedFileSchema>
export type FileInPastedText = z.infer<typeof fileInPastedTextSchema>

export function parsePageMessage(value: unknown): PageMessage | null {
  return pageMessageSchema.safeParse(value).data ?? null
}
