import { createContext, useContext } from 'react'

/** How long the query cache keeps the answer of a tab's read that no screen uses. */
export const TAB_QUERY_KEEP = 30 * 60_000

/** False below a tab that isn't shown, or is still sliding in. */
export const TabSubscribedContext = createContext(true)

/** Whether the reads of the calling screen follow the query cache. */
export function useTabSubscribed(): boolean {
  return useContext(TabSubscribedContext)
}
