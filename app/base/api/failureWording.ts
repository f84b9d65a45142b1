import { z } from 'zod'
import { ApiError } from './ApiError'

const refusal = z.object({ message: z.string() })

type Wording = {
  /** The message if there was no response. */
  offline: string
  /** The message if the server refused without giving a readable reason. */
  otherwise: string
}

/** The message for a failed action. Our own errors and the server's refusals already contain one. */
export function failureWording(error: unknown, { offline, otherwise }: Wording): string {
  if (!(error instanceof ApiError)) return error instanceof Error ? error.message : otherwise
  if (error.kind === 'network') return offline
  return refusal.safeParse(error.body).data?.message ?? otherwise
}
