import { isTextField } from '@fendles/design/keyboard/isTextField'
import { isUsingKeyboard } from '@fendles/design/keyboard/isUsingKeyboard'
import { type RefObject, useEffect } from 'react'
import type { HostInstance } from 'react-native'

/**
 * The keyboard's menu key and Shift+F10 lead to the actions for the selected rows. With Tab, people would first have to
 * pass all other rows.
 */
export function useActionsKey(actions: RefObject<HostInstance | null>): void {
  useEffect(() => {
    const onMenu = (event: Event) => {
      // On a row that isn't selected yet, this key may just have started the selection.
      if (event.defaultPrevented || isTextField(event.target) || !isUsingKeyboard()) return
      const element = actions.current as unknown as HTMLElement | null
      const first = element?.querySelector<HTMLElement>('button:enabled')
      if (!first) return
      event.preventDefault()
      first.focus()
    }
    document.addEventListener('contextmenu', onMenu)
    return () => document.removeEventListener('contextmenu', onMenu)
  }, [actions])
}
