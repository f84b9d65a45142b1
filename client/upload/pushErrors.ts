import { parsedJson } from '@fendles/core/values/parsedJson'
import { RESTARTED_CODE } from '@fendles/core/wire/serverHistory'
import { SIGNED_OUT_CODE } from '@fendles/core/wire/syncToken'
import { refusalCode } from '../sync/refusalCode'

const MAX_BODY_CHARS = 300

export class PushHttpError extends Error {
  override name = 'PushHttpError'

  constructor(
    readonly status: number,
    message: string,
    /** The server's error code. Null if there is none, for example because a proxy answered. */
    readonly code: string | null = null,
  ) {
    super(message)
  }

  static async of(response: Response): Promise<PushHttpError> {
    const body = await response.text().catch(() => '')
    const { status } = response
    const message = `Push failed with ${status}: ${body.slice(0, MAX_BODY_CHARS)}`
    const code = refusalCode(parsedJson(body))
    if (code === SIGNED_OUT_CODE) return new PushSignedOutError(status, message, code)
    if (code === RESTARTED_CODE) return new PushRestartedError(status, message, code)
    return new PushHttpError(status, message, code)
  }
}

class PushSignedOutError extends PushHttpError {
  override name = 'PushSignedOutError'
}

class PushRestartedError extends PushHttpError {
  override name = 'PushRestartedError'
}

export class PushResponseError extends Error {
  override name = 'PushResponseError'

  constructor() {
    super('The push answer was not in the expected shape.')
  }
}

export class PushTimeoutError extends Error {
  override name = 'PushTimeoutError'

  constructor(waitedMs: number) {
    const seconds = Math.round(waitedMs / 100) / 10
    super(`The server did not answer a push within ${seconds} seconds.`)
  }
}
