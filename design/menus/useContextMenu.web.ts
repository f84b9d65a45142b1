import { type RefObject, useEffect, useEffectEvent } from 'react'
import type { HostInstance } from 'react-native'
import { isTextField } from '../keyboard/isTextField'
import type { ContextMenu } from './useContextMenu'

/** Also opens a row's menu with the secondary mouse button and the keyboard's menu key. */
export function useContextMenu(
  row: RefObject<HostInstance | null>,
  menu: ContextMenu | null,
): void {
  const onContextMenu = useEffectEvent((event: Event) => {
    // Text fields keep the browser's own menu, which also appears when selecting text by touch.
    if (!menu || isTextField(event.target)) return
    event.preventDefault()
    menu.open()
  })
  // Prevents a click when the finger is lifted, because the menu may now be under it.
  const onTouchEnd = useEffectEvent((event: Event) => {
    if (menu?.isOpen) event.preventDefault()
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
