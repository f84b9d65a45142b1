import { createContext, useContext } from 'react'

/** How long a tab's query results stay cached while no screen uses them. */
export const TAB_QUERY_KEEP = 30 * 60_000

/** Whether a tab follows changes of the library. False while it is hidden or still appearing. */
export const TabSubscribedContext = createContext(true)

export function useTabSubscribed(): boolean {
  return useContext(TabSubscribedContext)
}
