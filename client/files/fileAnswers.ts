import type { FileProblem } from '@fendles/core/files/uploadFailures'
import { parsedJson } from '@fendles/core/values/parsedJson'
import { uploadOwnerGoneSchema } from '@fendles/core/wire/uploads'
import { z } from 'zod'
import { ServerFailure } from '../sync/serverFailure'
import { FileNotSentError, NoteGoneError } from './fileNotSentError'
import type { UploadAnswer } from './libraryFiles'

/** The body of a refusal from our server. Proxies use the same status codes but send a different body. */
const refusalSchema = z.object({ error: z.string(), gone: uploadOwnerGoneSchema.optional() })

const REFUSALS: Record<string, FileProblem> = {
  too_large: 'tooLarge',
  not_understood: 'refused',
  file_gone: 'fileGone',
}

const TEMPORARY_PROBLEMS: Record<number, FileProblem> = {
  401: 'signedOut',
  413: 'overLimit',
  429: 'tooMany',
}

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
  if (refusal?.gone) return new NoteGoneError()
  const refused = refusal && REFUSALS[refusal.error]
  const cause = status === ServerFailure.status ? new ServerFailure() : undefined
  return new FileNotSentError(refused ?? TEMPORARY_PROBLEMS[status] ?? 'server', cause)
}
