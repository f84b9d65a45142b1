import { createContext } from 'react'

/** How much the tab bar covers at the bottom of a screen. Null outside of tabs. */
export const TabBarRoomContext = createContext<number | null>(null)
