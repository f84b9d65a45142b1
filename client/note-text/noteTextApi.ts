import type { NoteId } from '@fendles/core/ids/recordId'
import { base64OfBytes, bytesOfBase64 } from '@fendles/core/values/base64'
import { type NoteAccessAnswer, noteAccessAnswerSchema } from '@fendles/core/wire/noteAccess'
import {
  type NoteTextExchangeAnswer,
  type NoteTextExchangeRequest,
  noteTextExchangeAnswerSchema,
} from '@fendles/core/wire/noteTextExchange'
import { paths } from '@fendles/core/wire/paths'
import type { Api } from '../sync/api'
import { extraUploadMs } from '../sync/extraUploadMs'
import { type OnSent, ServerFailure } from '../sync/serverFailure'
import { withTimeLimit } from '../sync/withTimeLimit'

type ExchangeRequest = Omit<NoteTextExchangeRequest, 'update' | 'stateVector'> & {
  /** Changes that the server may not have yet. */
  update?: Uint8Array
  /** Tells the server which changes this device has already received. */
  stateVector: Uint8Array
}

export type ExchangeOutcome =
  | Exclude<NoteTextExchangeAnswer, { kind: 'ok' }>
  /** `update` contains the server's changes that this device was missing. */
  | { kind: 'ok'; update: Uint8Array; stateVector: Uint8Array }

export type NoteTextApi = ReturnType<typeof createNoteTextApi>

const REQUEST_TIMEOUT_MS = 30_000

/** Requests fail with a `TypeError` if the server doesn't respond, or if this device is signed out. */
export function createNoteTextApi(api: Api, signal: AbortSignal, onAnswer: OnSent = () => {}) {
  async function ask(path: string, request?: object): Promise<unknown> {
    const body = request && JSON.stringify(request)
    const limit = { ms: REQUEST_TIMEOUT_MS + extraUploadMs(body), signal }
    return withTimeLimit(limit, async (stopping) => {
      const headers = await api.getHeaders()
      const response = await (api.fetch ?? fetch)(api.baseUrl + path, {
        signal: stopping,
        ...(body
          ? { method: 'POST', headers: { ...headers, 'content-type': 'application/json' }, body }
          : { headers }),
      })
      if (response.ok) return response.json()
      if (response.status === 401) throw new TypeError('This device is signed out.')
      if (response.status === ServerFailure.status) throw new ServerFailure()
      throw new Error(`The server answered ${response.status}.`)
    })
  }

  return {
    async exchange(
      noteId: NoteId,
      { update, stateVector, ...rest }: ExchangeRequest,
    ): Promise<ExchangeOutcome> {
      const request = {
        ...rest,
        update: update && base64OfBytes(update),
        stateVector: base64OfBytes(stateVector),
      }
      const response = await ask(paths.note.text(noteId), request).catch((error) => {
        if (error instanceof ServerFailure) onAnswer(error)
        throw error
      })
      if (update) onAnswer(null)
      const answer = noteTextExchangeAnswerSchema.parse(response)
      return answer.kind === 'ok'
        ? {
            kind: 'ok',
            update: bytesOfBase64(answer.update),
            stateVector: bytesOfBase64(answer.stateVector),
          }
        : answer
    },

    access: async (noteId: NoteId): Promise<NoteAccessAnswer> =>
      noteAccessAnswerSchema.parse(await ask(paths.note.access(noteId))),
  }
}
