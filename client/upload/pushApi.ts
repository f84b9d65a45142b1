import type { OutboxOp } from '@fendles/core/wire/operations'
import { paths } from '@fendles/core/wire/paths'
import { type PushResult, pushResponseSchema } from '@fendles/core/wire/push'
import type { Api } from '../sync/api'
import { PushHttpError, PushResponseError } from './pushErrors'

/** Sends operations and returns a result for each, in any order. */
export type PushApi = {
  push(ops: OutboxOp[], signal: AbortSignal): Promise<PushResult[]>
}

export function createFetchPushApi(api: Api): PushApi {
  return {
    async push(ops, signal) {
      const headers = { 'content-type': 'application/json', ...(await api.getHeaders()) }
      const response = await (api.fetch ?? fetch)(api.baseUrl + paths.sync.push, {
        method: 'POST',
        headers,
        body: JSON.stringify({ ops }),
        signal,
      })
      if (!response.ok) throw await PushHttpError.of(response)
      const results = readPushAnswer(await response.json().catch(() => null))
      if (results === null) throw new PushResponseError()
      return results
    },
  }
}

function readPushAnswer(body: unknown): PushResult[] | null {
  return pushResponseSchema.safeParse(body).data?.results ?? null
}
