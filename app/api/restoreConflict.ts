import {
  RESTORE_CONFLICT_ERROR,
  type RestoreCategoryConflictCode,
  restoreCategoryConflictCodeSchema,
} from '@fendles/core/wire/restoreFendle'
import { z } from 'zod'
import { ApiError } from './ApiError'

const conflictAnswer = z.object({
  error: z.literal(RESTORE_CONFLICT_ERROR),
  code: restoreCategoryConflictCodeSchema,
})

/** Why the server could not put a deleted fendle back, or null when the failure is another one. */
export function restoreCategoryConflictCode(error: unknown): RestoreCategoryConflictCode | null {
  if (!(error instanceof ApiError) || (error.status !== 404 && error.status !== 409)) return null
  return conflictAnswer.safeParse(error.body).data?.code ?? null
}
