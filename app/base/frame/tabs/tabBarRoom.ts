import { createContext } from 'react'

/** The height that the tab bar covers at the bottom of its screens; null where there is none. */
export const TabBarRoomContext = createContext<number | null>(null)
