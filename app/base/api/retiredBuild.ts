import { createWatchedValue } from '@fendles/core/values/createWatchedValue'
import { z } from 'zod'

/** The server's word that this build may no longer be used. */
const retiredAnswer = z.object({ error: z.literal('identity_not_linked') })

const isRetired = createWatchedValue(false)

export function isIdentityNotLinkedResponse(status: number, body: unknown): boolean {
  return status === 403 && retiredAnswer.safeParse(body).success
}

/** For good, until the app starts again. */
export function markBuildRetired(): void {
  isRetired.set(true)
}

export const getRetiredBuildSnapshot = isRetired.get
export const subscribeRetiredBuild = isRetired.subscribe
