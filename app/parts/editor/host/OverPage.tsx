import { createContext, type ReactNode, useContext, useEffect } from 'react'
import { MOVES_INTO_ROOM } from './followRoom'

type Change = (content: (current: ReactNode) => ReactNode) => void

export const OverPageContext = createContext<Change>(() => {})

/**
 * Draws its children over the editor page, which itself covers the screens. The children fill the window. They can't
 * use the screen's React contexts, because they are rendered outside the screen.
 */
export function OverPage({ children }: { children: ReactNode }) {
  const change = useContext(OverPageContext)
  useEffect(() => {
    // The page is inside the screen then, and doesn't cover the children.
    if (MOVES_INTO_ROOM) return
    change(() => children)
    // The next screen may already have set its own content.
    return () => change((current) => (current === children ? null : current))
  }, [change, children])
  return MOVES_INTO_ROOM ? children : null
}
