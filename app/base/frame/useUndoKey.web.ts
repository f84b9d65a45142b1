import { isTextField } from '@fendles/design/keyboard/isTextField'
import { useEffect, useEffectEvent } from 'react'

/**
 * Lets Ctrl+Z or Cmd+Z press a message's Undo button, because people would rarely reach it with the Tab key in time. In
 * text fields, these keys undo typing.
 */
export function useUndoKey(undo: (() => void) | null): void {
  const press = useEffectEvent((event: KeyboardEvent) => {
    const { key, ctrlKey, metaKey, target } = event
    if (undo === null || key !== 'z' || !(ctrlKey || metaKey)) return
    if (isTextField(target)) return
    event.preventDefault()
    undo()
  })
  useEffect(() => {
    const listener = (event: KeyboardEvent) => press(event)
    document.addEventListener('keydown', listener)
    return () => document.removeEventListener('keydown', listener)
  }, [])
}
