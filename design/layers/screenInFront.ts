import { createContext, useContext } from 'react'

/**
 * Whether the screen around a component is the one in front. What lies over a screen, such as a
 * sheet, steps aside while another one is, and is there again with all that was written in it.
 */
export const ScreenInFrontContext = createContext(true)

export function useScreenInFront(): boolean {
  return useContext(ScreenInFrontContext)
}
