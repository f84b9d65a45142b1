import type { NoteId } from '@fendles/core/ids/recordId'
import { paths } from '@fendles/core/wire/paths'
import {
  audioUploadResponseSchema,
  createAttachmentUploadResponseSchema,
} from '@fendles/core/wire/uploads'
import { z } from 'zod'
import { type WaitingFile, waitingFilePath } from '../reads/files/waitingFiles'
import type { LibrarySession } from '../sync/libraryWorker'
import { withTimeLimit } from '../sync/withTimeLimit'
import { readAnswer } from './fileAnswers'
import { FileNotSentError } from './fileNotSentError'
import type { LibraryFiles } from './libraryFiles'
import { withStallLimit } from './withStallLimit'

export type Sending = Pick<LibrarySession, 'api'> & {
  files: LibraryFiles
  signal: AbortSignal
  onProgress?(part: number): void
}

const REQUEST_TIMEOUT_MS = 30_000
/** Half a minute. By then, the connection has probably died, for example in a tunnel. */
const FIRST_STALL_CHECKS = 3

/**
 * Uploads a file, unless the server already has it. Returns the id of the file's note. If an
 * attachment's note was merged into another note, this is the id of that other note. After each of the `failures`, an
 * upload may stall for twice as long, because the connection may only be slow.
 */
export async function sendFile(
  file: WaitingFile,
  sending: Sending,
  failures: number,
): Promise<{ noteId: NoteId }> {
  const path = waitingFilePath(file)
  const byteSize = await sending.files.size(path)
  // Without the content of a pasted file, the server has to copy the original, which it does for a size of 0.
  const sizeWithoutContent = file.copy_of ? 0 : file.byte_size
  const announced = await (file.belongs_to === 'recording'
    ? announceSound(file, sending)
    : announceAttachment({ ...file, byte_size: byteSize ?? sizeWithoutContent }, sending))
  const { noteId, uploadUrl, arrivedBytes = 0 } = announced
  if (uploadUrl === undefined) return { noteId }
  if (byteSize === null) throw new FileNotSentError('fileGone')
  const rest =
    arrivedBytes > 0 ? { url: `${uploadUrl}&from=${arrivedBytes}`, from: arrivedBytes } : undefined
  const headers = { 'content-type': file.mime }
  const limit = { ...sending, maxChecks: FIRST_STALL_CHECKS * 2 ** failures }
  const answer = await withStallLimit(limit, (transfer) =>
    sending.files.upload(path, { url: uploadUrl, rest, headers, ...transfer }),
  ).catch(notReached)
  readAnswer(answer, z.object({}))
  return { noteId }
}

async function announceSound({ id, item_id }: WaitingFile, sending: Sending) {
  const body = { recordingId: id }
  const answer = await askServer(paths.files.uploadAudio, body, sending)
  return { noteId: item_id, ...readAnswer(answer, audioUploadResponseSchema) }
}

async function announceAttachment(file: WaitingFile, sending: Sending) {
  const { known_membership: known } = file
  const body = {
    id: file.id,
    kind: file.kind,
    mime: file.mime,
    byteSize: file.byte_size,
    inline: file.display_inline === 1,
    addedAt: file.created_at,
    filename: file.filename ?? undefined,
    width: file.width ?? undefined,
    height: file.height ?? undefined,
    durationSec: file.duration_sec ?? undefined,
    knownMembership: known === null ? undefined : { first: known, last: known },
    findings: file.findings === null ? undefined : JSON.parse(file.findings),
    copyOf: file.copy_of ?? undefined,
  }
  const answer = await askServer(paths.files.upload(file.item_id), body, sending)
  const { attachment, ...upload } = readAnswer(answer, createAttachmentUploadResponseSchema)
  return { noteId: attachment.itemId, ...upload }
}

export function askServer(path: string, body: object, { api, signal }: Sending) {
  return withTimeLimit({ ms: REQUEST_TIMEOUT_MS, signal }, async (stopping) => {
    const headers = { ...(await api.getHeaders()), 'content-type': 'application/json' }
    const answer = await (api.fetch ?? fetch)(api.baseUrl + path, {
      method: 'POST',
      headers,
      body: JSON.stringify(body),
      signal: stopping,
    })
    return { status: answer.status, body: await answer.text() }
  }).catch(notReached)
}

export function notReached(cause: unknown): never {
  throw new FileNotSentError('network', cause)
}
