import type { z } from 'zod'
import { API_URL } from '../config/buildConfig'
import { ApiError } from './ApiError'
import { getAuthHeaders, getBuildHeaders, noticeEndedSession } from './authHeaders'
import { refuseSignInPage } from './refuseSignInPage'
import { isRetiredBuildResponse, markBuildRetired } from './retiredBuild'

const DEFAULT_TIMEOUT_MS = 20_000
/** For requests during which the server waits for another service, such as a website or a language model. */
export const LONG_TIMEOUT_MS = 40_000
/** For texts that a language model writes. Slightly longer than the server waits for the model. */
export const WRITING_TIMEOUT_MS = 70_000

type RequestOptions = {
  method?: string
  body?: string
  headers?: Record<string, string>
  withoutToken?: boolean
  /** 0 means no timeout. */
  timeoutMs?: number
  signal?: AbortSignal
}

type ServerAnswer = { status: number; text: string }

export async function request<Schema extends z.ZodType>(
  path: string,
  schema: Schema,
  options: RequestOptions = {},
): Promise<z.output<Schema>> {
  const { status, text } = await answerTo(path, options)
  if (status < 200 || status > 299) throw refusalOf(path, { status, text })
  const json = readJson(text)
  const answer = schema.safeParse(json)
  if (answer.success) return answer.data
  const message = `${path} response failed schema validation`
  throw new ApiError(message, 'parse', status, { issues: answer.error.issues, json })
}

/** Creates the error, and notices an ended session or a build that is no longer supported. */
export function refusalOf(path: string, { status, text }: ServerAnswer): ApiError {
  const json = readJson(text)
  if (isRetiredBuildResponse(status, json)) markBuildRetired()
  noticeEndedSession(status, json)
  return new ApiError(`${path} responded ${status}`, 'http', status, json)
}

/** The timeout includes getting the token and reading the whole response. */
async function answerTo(
  path: string,
  { timeoutMs = DEFAULT_TIMEOUT_MS, withoutToken, signal, headers, ...settings }: RequestOptions,
): Promise<ServerAnswer> {
  const controller = new AbortController()
  const stop = () => controller.abort()
  let timedOut = false
  const expire = () => {
    timedOut = true
    stop()
  }
  const timer = timeoutMs > 0 ? setTimeout(expire, timeoutMs) : undefined
  if (signal?.aborted) stop()
  signal?.addEventListener('abort', stop)

  let hasHeaders = false
  try {
    const creating = withoutToken ? Promise.resolve(getBuildHeaders()) : getAuthHeaders()
    const defaultHeaders = await rejectWhenAborted(creating, controller.signal)
    hasHeaders = true
    const answer = await fetch(API_URL + path, {
      ...settings,
      signal: controller.signal,
      headers: { 'content-type': 'application/json', ...defaultHeaders, ...headers },
    }).then(refuseSignInPage)
    const text = await rejectWhenAborted(answer.text(), controller.signal)
    return { status: answer.status, text }
  } catch (error) {
    // Without a token, no request was sent, and the error already says why.
    if (!hasHeaders && !controller.signal.aborted) throw error
    throw networkError(path, error, { timedOut, abandoned: signal?.aborted === true && !timedOut })
  } finally {
    clearTimeout(timer)
    signal?.removeEventListener('abort', stop)
  }
}

function networkError(
  path: string,
  cause: unknown,
  { timedOut, abandoned }: { timedOut: boolean; abandoned: boolean },
): ApiError {
  const fail = (message: string, flags = {}) =>
    new ApiError(message, 'network', null, undefined, flags)
  if (abandoned) return fail(`${path} was stopped`, { abandoned })
  if (timedOut || looksLikeNativeTimeout(cause)) {
    return fail(`${path} did not answer in time`, { timedOut: true })
  }
  const reason = cause instanceof Error ? cause.message : String(cause)
  return fail(`Network error calling ${path}: ${reason}`)
}

/** Phones have their own timeout for requests, which the error may mention only in its `cause`. */
function looksLikeNativeTimeout(cause: unknown): boolean {
  const seen = new Set<unknown>()
  for (let error = cause; error instanceof Error && seen.size < 3; error = error.cause) {
    if (seen.has(error)) return false
    seen.add(error)
    if (error.name === 'TimeoutError' || /\b(timeout|timed ?out)\b/i.test(error.message))
      return true
  }
  return false
}

function rejectWhenAborted<Result>(
  operation: Promise<Result>,
  signal: AbortSignal,
): Promise<Result> {
  return new Promise((resolve, reject) => {
    const abort = () => {
      const error = new Error('The request was aborted')
      error.name = 'AbortError'
      reject(error)
    }
    if (signal.aborted) abort()
    signal.addEventListener('abort', abort)
    operation.then(resolve, reject).finally(() => signal.removeEventListener('abort', abort))
  })
}

/** A proxy's error page isn't JSON, but its text may still help. */
function readJson(text: string): unknown {
  if (text === '') return undefined
  try {
    return JSON.parse(text)
  } catch {
    return text
  }
}
