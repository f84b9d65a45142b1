import { z } from 'zod'
import { ApiError } from './ApiError'

const refusal = z.object({ message: z.string() })

type Wording = {
  /** No answer came. */
  offline: string
  /** The server refused, and said no reason that a person can read. */
  otherwise: string
}

/** What the person reads of a failed action: our own errors and the server's refusals say it themselves. */
export function failureWording(error: unknown, { offline, otherwise }: Wording): string {
  if (!(error instanceof ApiError)) return error instanceof Error ? error.message : otherwise
  if (error.kind === 'network') return offline
  return refusal.safeParse(error.body).data?.message ?? otherwise
}
