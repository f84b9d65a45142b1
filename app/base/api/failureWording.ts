import { z } from 'zod'
import { ApiError } from './ApiError'

const refusal = z.object({ message: z.string() })

type Wording = {
  offline: string
  otherwise: string
}

/**
 * Returns the message to show for an error. `offline` and `otherwise` are for requests that failed
 * without a message from the server.
 */
export function failureWording(error: unknown, { offline, otherwise }: Wording): string {
  if (!(error instanceof ApiError)) return error instanceof Error ? error.message : otherwise
  if (error.kind === 'network') return offline
  return refusal.safeParse(error.body).data?.message ?? otherwise
}
