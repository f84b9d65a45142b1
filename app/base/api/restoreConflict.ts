import {
  RESTORE_CONFLICT_ERROR,
  type RestoreFendleConflictCode,
  restoreFendleConflictCodeSchema,
} from '@fendles/core/wire/restoreFendle'
import { z } from 'zod'
import { ApiError } from './ApiError'

const conflictAnswer = z.object({
  error: z.literal(RESTORE_CONFLICT_ERROR),
  code: restoreFendleConflictCodeSchema,
})

/** Why the server refused to restore a fendle. Null for all other errors. */
export function restoreConflictCode(error: unknown): RestoreFendleConflictCode | null {
  if (!(error instanceof ApiError) || (error.status !== 404 && error.status !== 409)) return null
  return conflictAnswer.safeParse(error.body).data?.code ?? null
}
