import type { FileProblem } from '@fendles/core/files/uploadFailures'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { uploadOwnerGoneSchema } from '@fendles/core/wire/uploads'
import { z } from 'zod'
import { FileNotSentError, OwnerGoneError } from './fileNotSentError'
import type { UploadAnswer } from './libraryFiles'

/** What our server says no with. Others between phone and server know the numbers, but not these. */
const refusalSchema = z.object({ error: z.string(), gone: uploadOwnerGoneSchema.optional() })

const REFUSALS: Record<string, FileProblem> = {
  too_large: 'tooLarge',
  not_understood: 'refused',
}

const PASSING: Record<number, FileProblem> = { 401: 'signedOut', 429: 'tooMany' }

/** Gives the body of an answer that says yes, and fails with what any other one means. */
export function readAnswer<Schema extends z.ZodType>(
  { status, body }: UploadAnswer,
  schema: Schema,
): z.infer<Schema> {
  const json = parsedJson(body)
  if (status < 200 || status > 299) throw failureOf(status, refusalSchema.safeParse(json).data)
  const answer = schema.safeParse(json)
  if (answer.success) return answer.data
  throw new FileNotSentError('unreadableReply', answer.error)
}

function failureOf(status: number, refusal?: z.infer<typeof refusalSchema>): Error {
  if (refusal?.gone) return new OwnerGoneError()
  const refused = refusal && REFUSALS[refusal.error]
  return new FileNotSentError(refused ?? PASSING[status] ?? 'server')
}
