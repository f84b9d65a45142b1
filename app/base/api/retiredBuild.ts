import { createObservableValue } from '@fendles/core/values/createObservableValue'
import { z } from 'zod'
import { noticeEndedSession } from './authHeaders'
import { refuseSignInPage } from './refuseSignInPage'

/** The server can send this error to builds that it no longer supports, although the name says something else. */
const retiredAnswer = z.object({ error: z.literal('identity_not_linked') })

const isRetired = createObservableValue(false)

export function isRetiredBuildResponse(status: number, body: unknown): boolean {
  return status === 403 && retiredAnswer.safeParse(body).success
}

/** Lasts until the app is restarted. */
export function markBuildRetired(): void {
  isRetired.set(true)
}

/** `LibraryClient`'s `fetch`. Notices an ended session or a build that is no longer supported. */
export const fetchForLibrary: typeof fetch = async (...args) => {
  const answer = refuseSignInPage(await fetch(...args))
  if (answer.status === 401 || answer.status === 403) {
    const body = await answer
      .clone()
      .json()
      .catch(() => null)
    if (isRetiredBuildResponse(answer.status, body)) markBuildRetired()
    noticeEndedSession(answer.status, body)
  }
  return answer
}

export const getRetiredBuildSnapshot = isRetired.get
export const subscribeRetiredBuild = isRetired.subscribe
