import { createContext, useContext } from 'react'

/** How long a tab's query results stay cached while no screen uses them. */
export const TAB_QUERY_KEEP = 30 * 60_000

/** False for a tab that is hidden or still appearing. */
export const TabSubscribedContext = createContext(true)

export function useTabSubscribed(): boolean {
  return useContext(TabSubscribedContext)
}
