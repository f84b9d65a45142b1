import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { type AiConsentState, aiConsentState } from '../api/aiConsent'
import { queryClient } from '../library/queryClient'
import { meQuery, useMe } from './personRecord'
import { recallPersonRecord } from './storePersonRecord'

export function useAiConsent(): AiConsentState {
  return aiConsentState(useMe().data)
}

/** For code outside of components. */
export function aiConsentInCache(): AiConsentState {
  return aiConsentState(queryClient.getQueryData(meQuery.queryKey))
}

const ANSWER_TIMEOUT_MS = 4000

/** Loads the consent before a recording, in case a link has only just opened the app. */
export async function learnAiConsent(library: LibraryClient): Promise<void> {
  await recallPersonRecord(library)
  const answer = queryClient.ensureQueryData(meQuery).catch(() => {})
  await Promise.race([answer, new Promise((resolve) => setTimeout(resolve, ANSWER_TIMEOUT_MS))])
}
