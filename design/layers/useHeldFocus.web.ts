import { type RefObject, useEffect, useState } from 'react'
import type { HostInstance } from 'react-native'
import { holdFocus, wayBackToFocus } from './holdFocus'

/** Keeps the keyboard in an open layer, and gives the focus back to where it was before. */
export function useHeldFocus(layer: RefObject<HostInstance | null>, isOpen: boolean): void {
  // Read before a field in the layer takes the focus.
  const [held, setHeld] = useState(() => ({ isOpen, wayBack: wayBackToFocus() }))
  if (held.isOpen !== isOpen) setHeld({ isOpen, wayBack: wayBackToFocus() })
  const { wayBack } = held
  useEffect(() => {
    if (!isOpen) return
    return holdFocus({ element: layer.current as unknown as HTMLElement, wayBack })
  }, [layer, isOpen, wayBack])
}
