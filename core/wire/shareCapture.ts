import { z } from 'zod'
import { idSchema, noteIdSchema } from '../ids/recordId'
import { NOTE_CONTENT_MAX_LENGTH } from '../limits/limits'
import { addressesInText } from '../links/addressesInText'
import { sameAddress, withoutTrackingTagsInText } from '../links/webAddress'
import { containsTitle } from '../note-titles/containsTitle'
import { classificationStatusSchema, processingStepSchema } from './processing'

/**
 * Saves the content of the share sheet as a note. Another request with the same `shareKey` and a
 * higher `revision` merges the changed content into that note.
 */
export const saveShareCaptureRequestSchema = z
  .object({
    shareKey: idSchema,
    sharedText: z.string().trim().min(1).max(NOTE_CONTENT_MAX_LENGTH),
    /** What the person typed in the share sheet. */
    context: z.string().max(NOTE_CONTENT_MAX_LENGTH).default(''),
    revision: z.int().min(0).max(2_147_483_647),
  })
  .refine(
    ({ sharedText, context }) =>
      shareCaptureContent(sharedText, context).length <= NOTE_CONTENT_MAX_LENGTH,
    {
      message: 'The shared text and context are too long.',
      when: ({ issues }) => issues.length === 0,
    },
  )

export type ShareCapture = z.infer<typeof saveShareCaptureRequestSchema>

export const deleteShareCapturePayloadSchema = z.object({ shareKey: idSchema })

export const shareCaptureStatusSchema = z.object({
  itemId: noteIdSchema,
  revision: z.int().nonnegative(),
  classificationStatus: classificationStatusSchema,
  processingStep: processingStepSchema.nullable(),
  fendles: z.array(z.string()),
  error: z.string().nullable(),
  preview: z.object({
    title: z.string().nullable(),
    sourceUrl: z.string().nullable(),
    imageUrl: z.string().nullable(),
  }),
})

/** The note's text: what the person typed, followed by the shared content. */
export function shareCaptureContent(sharedText: string, context: string): string {
  return joined(context.trim(), withoutTrackingTagsInText(sharedText))
}

const sharedPart = z.string().trim().catch('')

const sharedSchema = z
  .object({ url: sharedPart, text: sharedPart, title: sharedPart, context: sharedPart })
  .catch({ url: '', text: '', title: '', context: '' })

export function shareSheetText(shared: unknown): string {
  const { url, text, title, context } = sharedSchema.parse(shared)
  const body = withoutTrackingTagsInText(withAddress(text, url))
  const heading = withoutTrackingTagsInText(title)
  const headed = containsTitle(body, heading) ? body : joined(heading, body)
  return joined(context, headed)
}

function withAddress(text: string, url: string): string {
  const [, after] = text.split(url, 2)
  // In "example.com/a/b", "example.com/a" is only the beginning of another address.
  const hasExactUrl = after !== undefined && !/^[\p{L}\p{N}/_-]/u.test(after)
  const hasUrl =
    url === '' || hasExactUrl || [...addressesInText(text)].some((found) => sameAddress(found, url))
  return hasUrl ? text : joined(text, url)
}

function joined(...parts: string[]): string {
  return parts.filter((part) => part !== '').join('\n\n')
}
