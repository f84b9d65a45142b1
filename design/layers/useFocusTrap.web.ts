import { type RefObject, useEffect, useState } from 'react'
import type { HostInstance } from 'react-native'
import { currentReturnPath, trapFocus } from './trapFocus'

export function useFocusTrap(layer: RefObject<HostInstance | null>, isOpen: boolean): void {
  // Remember the focus before a field in the layer takes it.
  const [remembered, setRemembered] = useState(() => ({ isOpen, wayBack: currentReturnPath() }))
  if (remembered.isOpen !== isOpen) setRemembered({ isOpen, wayBack: currentReturnPath() })
  const { wayBack } = remembered
  useEffect(() => {
    if (!isOpen) return
    return trapFocus({ element: layer.current as unknown as HTMLElement, wayBack })
  }, [layer, isOpen, wayBack])
}
