import { clipTitle } from '@fendles/core/note-titles/clipTitle'
import {
  AI_OFF_WORDING,
  type SearchScreenState,
  UNREAD_WORDING,
} from '@fendles/core/search/searchOutcome'
import { ACTION } from '@fendles/core/wording/action'
import { SEPARATOR } from '@fendles/core/wording/typography'

/** Shown instead of results. */
export type StandIn = { headline: string; line: string; action?: StandInAction }

export type StandInAction = 'retry' | 'clearFilters' | 'openAiSettings' | 'lookFurther'

export const STAND_IN_ACTIONS: Record<StandInAction, string> = {
  retry: ACTION.tryAgain,
  clearFilters: 'Clear filters',
  openAiSettings: ACTION.openSettings,
  lookFurther: 'Look further',
}

type Options = {
  text: string
  /** The active filters as text. */
  filters: readonly string[]
  isOnline: boolean
}

/** Used when only this device could be searched. */
const ONLY_HERE = 'Nothing found on this phone'

export function fillingHeadline(isOnline: boolean): string {
  return isOnline ? 'Your library is still coming in' : 'Not all of your library is here'
}

/** Returns null if there are results or nothing needs to be said. */
export function standInFor(
  state: SearchScreenState,
  { text, filters, isOnline }: Options,
): StandIn | null {
  const quoted = `"${clipTitle(text.trim())}"`
  const about = (words: string) => `${quoted}${SEPARATOR}${words}`
  switch (state) {
    case 'idle':
    case 'searching':
    case 'keyword-only':
    case 'keyword-plus-related':
    case 'no-exact-matches-with-related':
      return null
    case 'no-results':
      return {
        headline: 'No notes or tasks found',
        line: [quoted, ...filters].join(SEPARATOR),
        action: filters.length > 0 ? 'clearFilters' : undefined,
      }
    case 'sources-unread':
      return { headline: 'Search is incomplete', line: UNREAD_WORDING }
    case 'more-results-available':
      return {
        headline: 'No matches yet',
        line: 'More notes are available to search.',
        action: 'lookFurther',
      }
    case 'searching-deeper':
      return { headline: 'Looking further', line: about('searching by meaning…') }
    case 'remote-error':
      return {
        headline: ONLY_HERE,
        line: about('server search could not finish'),
        action: 'retry',
      }
    case 'library-filling':
      return { headline: fillingHeadline(isOnline), line: quoted }
    case 'offline-no-local-match':
      return {
        headline: ONLY_HERE,
        line: about('saved source text and matching by meaning need a connection'),
      }
    case 'remote-unavailable':
      return { headline: ONLY_HERE, line: about("this server can't search by meaning yet") }
    case 'remote-ai-off':
      return { headline: ONLY_HERE, line: about(AI_OFF_WORDING), action: 'openAiSettings' }
    case 'local-error':
      return {
        headline: 'Couldn’t search',
        line: about("this phone couldn't read your library. Nothing has been lost."),
        action: 'retry',
      }
  }
}
