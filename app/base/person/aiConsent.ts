import type { LibraryClient } from '@fendles/client/library/libraryClient'
import { onlineManager, QueryObserver } from '@tanstack/react-query'
import { type AiConsentState, aiConsentState } from '../api/aiConsent'
import { readFact, writeFact } from '../library/libraryFacts'
import { queryClient } from '../library/queryClient'
import { PREF_KEYS } from '../preferences/preferences'
import { meQuery, useMe } from './personRecord'

export function useAiConsent(): AiConsentState {
  return aiConsentState(useMe().data)
}

export function aiConsentInCache(): AiConsentState {
  return aiConsentState(queryClient.getQueryData(meQuery.queryKey))
}

let remembered: AiConsentState = 'unknown'

export function rememberedAiConsent(): AiConsentState {
  return remembered
}

const ANSWER_TIMEOUT_MS = 4000

/** Loads the consent before a recording, in case a link has only just opened the app. */
export async function learnAiConsent(library: LibraryClient): Promise<void> {
  await recallAiConsent(library)
  if (remembered !== 'unknown' || !onlineManager.isOnline()) return
  const answer = queryClient.ensureQueryData(meQuery).catch(() => {})
  await Promise.race([answer, new Promise((resolve) => setTimeout(resolve, ANSWER_TIMEOUT_MS))])
}

async function recallAiConsent(library: LibraryClient, isOpen = () => true): Promise<void> {
  try {
    const stored = await readFact(PREF_KEYS.aiConsentLastKnown, library)
    if (isOpen() && remembered === 'unknown') remembered = parseAiConsent(stored)
  } catch (error) {
    warn('read', error)
  }
}

export function storeAiConsent(library: LibraryClient, cache = queryClient): () => void {
  let isOver = false
  void recallAiConsent(library, () => !isOver)
  const stop = new QueryObserver(cache, meQuery).subscribe(({ data }) => {
    const state = aiConsentState(data)
    if (state === 'unknown' || state === remembered) return
    remembered = state
    writeFact(PREF_KEYS.aiConsentLastKnown, state, library).catch((error) => warn('save', error))
  })
  return () => {
    isOver = true
    remembered = 'unknown'
    stop()
  }
}

function parseAiConsent(text: string | null): AiConsentState {
  return text === 'allowed' || text === 'off' ? text : 'unknown'
}

function warn(what: string, error: unknown): void {
  console.warn(`[ai-consent] could not ${what} the AI answer:`, error)
}
