import { createContext, useContext } from 'react'

/**
 * Whether the surrounding screen is in front. Its sheets are hidden while another screen is in front, and reappear with
 * everything that was typed in them.
 */
export const ScreenInFrontContext = createContext(true)

export function useScreenInFront(): boolean {
  return useContext(ScreenInFrontContext)
}
