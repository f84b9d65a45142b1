import { useIsFocused } from 'expo-router'
import { type RefObject, useEffect, useEffectEvent } from 'react'
import type { HostInstance } from 'react-native'
import type { PageKeys } from './usePageKeys'

export function usePageKeys(page: RefObject<HostInstance | null>, keys: PageKeys): void {
  const isInFront = useIsFocused()
  const press = useEffectEvent((event: KeyboardEvent) => {
    const { key, ctrlKey, metaKey, altKey, defaultPrevented, target } = event
    const act = keys[key]
    if (!act || defaultPrevented || ctrlKey || metaKey || altKey || isField(target)) return
    // Out of reach while a sheet or menu lies on top, or another page is in view.
    const element = page.current as unknown as HTMLElement | null
    if (!element || element.closest('[inert]')) return
    event.preventDefault()
    act()
  })
  useEffect(() => {
    if (!isInFront) return
    const listener = (event: KeyboardEvent) => press(event)
    document.addEventListener('keydown', listener)
    return () => document.removeEventListener('keydown', listener)
  }, [isInFront])
}

/** There they are typed. */
function isField(target: EventTarget | null): boolean {
  return target instanceof HTMLElement && target.matches('input, textarea, [contenteditable]')
}
