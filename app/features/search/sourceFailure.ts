import { z } from 'zod'
import { ApiError } from '../../base/api/ApiError'

type SourceFailure = { title: string; detail?: string; canRetry?: boolean }

/** The server found the match but can't show its text. */
export class SourceGoneError extends Error {
  override name = 'SourceGoneError'
  constructor(readonly outcome: string) {
    super(outcome)
  }
}

const FAILURES: Partial<Record<string, SourceFailure>> = {
  unauthorized: {
    title: 'Your sign-in has expired',
    detail: 'Sign in again to read this saved text.',
  },
  source_changed: {
    title: 'The saved source has changed',
    detail: 'Search again to find the current text.',
  },
  source_unavailable: {
    title: 'This saved text is unavailable',
    detail: 'Open the note to see what is still saved.',
  },
  not_found: { title: 'This note is no longer available' },
  invalid_destination: {
    title: 'This match could not be opened',
    detail: 'Open the note to continue.',
  },
}

const UNREACHED = {
  detail: 'Check your connection and try again.',
  canRetry: true,
}

const refusal = z.object({ outcome: z.string() }).or(z.object({ error: z.string() }))

/** `hasText`: a part of the text is already shown. */
export function sourceFailure(error: unknown, { hasText = false } = {}): SourceFailure {
  const title = hasText ? 'Could not load more of this text' : 'Could not load this saved text'
  return FAILURES[codeOf(error)] ?? { title, ...UNREACHED }
}

function codeOf(error: unknown): string {
  if (error instanceof SourceGoneError) return error.outcome
  if (!(error instanceof ApiError)) return ''
  if (error.status === 401) return 'unauthorized'
  const body = refusal.safeParse(error.body).data
  const code = body && ('outcome' in body ? body.outcome : body.error)
  if (code && code in FAILURES) return code
  return error.status === 403 || error.status === 404 ? 'not_found' : ''
}
