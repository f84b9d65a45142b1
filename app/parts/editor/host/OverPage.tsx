import { createContext, type ReactNode, useContext, useEffect } from 'react'

type Change = (content: (shown: ReactNode) => ReactNode) => void

/** Changes what `PhoneEditorProvider` draws over the editor page. */
export const OverPageContext = createContext<Change>(() => {})

/**
 * Draws its children over the editor page, which lies over the screens. They fill the window, and
 * have the library around them but no context of their screen: hand such values in.
 */
export function OverPage({ children }: { children: ReactNode }) {
  const change = useContext(OverPageContext)
  useEffect(() => {
    change(() => children)
    // The next screen may have put its own there already.
    return () => change((shown) => (shown === children ? null : shown))
  }, [change, children])
  return null
}
