import { refusalCode } from '@fendles/client/sync/refusalCode'
import { APP_BUILD_HEADER, APP_CODE_HEADER, APP_CODE_LEVEL } from '@fendles/core/wire/appBuild'
import { SIGNED_OUT_CODE } from '@fendles/core/wire/syncToken'
import { ApiError } from './ApiError'

export const TOKEN_TIMEOUT_MS = 10_000

type TokenSource = {
  getToken(): Promise<string | null>
  dropToken(): void
}

let tokenSource: TokenSource | null = null
let build: string | null = null

export function setTokenSource(source: TokenSource | null): void {
  tokenSource = source
}

/** Drops the token of an ended session, even if it hasn't expired yet. */
export function noticeEndedSession(status: number, body: unknown): void {
  if (status === 401 && refusalCode(body) === SIGNED_OUT_CODE) tokenSource?.dropToken()
}

/** For example "ios/412". */
export function setAppBuild(text: string | null): void {
  build = text
}

export function getBuildHeaders(): Record<string, string> {
  return {
    [APP_CODE_HEADER]: String(APP_CODE_LEVEL),
    ...(build && { [APP_BUILD_HEADER]: build }),
  }
}

export async function getAuthHeaders(): Promise<Record<string, string>> {
  const headers = getBuildHeaders()
  const token = tokenSource && (await currentToken(tokenSource))
  return token ? { Authorization: `Bearer ${token}`, ...headers } : headers
}

async function currentToken(source: TokenSource): Promise<string | null> {
  let timer: ReturnType<typeof setTimeout> | undefined
  const tooLate = new Promise<never>((_, reject) => {
    timer = setTimeout(() => {
      const message = `Timed out after ${TOKEN_TIMEOUT_MS}ms retrieving the auth token`
      reject(new ApiError(message, 'network', null, undefined, { timedOut: true }))
    }, TOKEN_TIMEOUT_MS)
  })
  try {
    return await Promise.race([source.getToken(), tooLate])
  } catch (error) {
    if (error instanceof ApiError || !meansOffline(error)) throw error
    throw new ApiError('Auth token unavailable (offline)', 'network', null, error)
  } finally {
    clearTimeout(timer)
  }
}

function meansOffline(error: unknown): boolean {
  return error instanceof Error && /^network request (failed|timed out)$/i.test(error.message)
}
