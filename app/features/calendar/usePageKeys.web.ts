import { isTextField } from '@fendles/design/keyboard/isTextField'
import { useIsFocused } from 'expo-router'
import { type RefObject, useEffect, useEffectEvent } from 'react'
import type { HostInstance } from 'react-native'
import type { PageKeys } from './usePageKeys'

export function usePageKeys(page: RefObject<HostInstance | null>, keys: PageKeys): void {
  const isInFront = useIsFocused()
  const press = useEffectEvent((event: KeyboardEvent) => {
    const { key, ctrlKey, metaKey, altKey, defaultPrevented, target } = event
    const act = keys[key]
    if (!act || defaultPrevented || ctrlKey || metaKey || altKey || isTextField(target)) return
    // Ignore keys while a sheet or menu covers the page, or while another page is visible.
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
