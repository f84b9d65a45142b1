import { createWatchedValue } from '@fendles/core/values/createWatchedValue'
import { z } from 'zod'
import { noticeEndedSession } from './authHeaders'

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

/** `fetch` for the library, which asks the server by itself and knows nothing of builds and tokens. */
export const fetchForLibrary: typeof fetch = async (...asked) => {
  const answer = await fetch(...asked)
  if (answer.status === 401 || answer.status === 403) {
    const body = await answer
      .clone()
      .json()
      .catch(() => null)
    if (isIdentityNotLinkedResponse(answer.status, body)) markBuildRetired()
    noticeEndedSession(answer.status, body)
  }
  return answer
}

export const getRetiredBuildSnapshot = isRetired.get
export const subscribeRetiredBuild = isRetired.subscribe
