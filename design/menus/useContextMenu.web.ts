import { type RefObject, useEffect, useEffectEvent } from 'react'
import type { HostInstance } from 'react-native'
import type { ContextMenu } from './useContextMenu'

/** The mouse's second button and the keyboard's menu key open a row's menu too. */
export function useContextMenu(row: RefObject<HostInstance | null>, menu: ContextMenu): void {
  const onContextMenu = useEffectEvent((event: Event) => {
    // Text fields keep the browser's own menu. Selecting words by touch asks for a menu too.
    if (event.target instanceof Element && event.target.matches('input, textarea')) return
    event.preventDefault()
    menu.open()
  })
  // The finger that held the row would else press what has come under it meanwhile.
  const onTouchEnd = useEffectEvent((event: Event) => {
    if (menu.isOpen) event.preventDefault()
  })
  useEffect(() => {
    const element = row.current as unknown as HTMLElement
    const listeners = {
      contextmenu: (event: Event) => onContextMenu(event),
      touchend: (event: Event) => onTouchEnd(event),
    }
    for (const [name, listener] of Object.entries(listeners)) {
      element.addEventListener(name, listener, { passive: false })
    }
    return () => {
      for (const [name, listener] of Object.entries(listeners)) {
        element.removeEventListener(name, listener)
      }
    }
  }, [row])
}
