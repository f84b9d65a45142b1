import { newId } from '@fendles/core/ids/recordId'
import { type ReactNode, useLayoutEffect, useState } from 'react'
import { SheetsAbove } from '../sheets/SheetsAbove'
import { useAppearance } from '../theme/AppearanceProvider'
import { setAlertMode } from './alertMode'
import { MenuSheet } from './MenuSheet'
import { hostChoiceMenus, type MenuContent } from './showChoiceMenu'

type OpenMenu = { id: string; menu: MenuContent; onGone(answer: number): void }

/** How long a menu takes to open. During this time, the button that opens it can still be pressed. */
const OPENING_MS = 500

/**
 * Wraps all pages. Renders the menus that `showChoiceMenu` opens, and the sheets of pages that
 * don't need a sign-in.
 */
export function ChoiceMenuHost({ children }: { children: ReactNode }) {
  const [openMenus, setOpenMenus] = useState<OpenMenu[]>([])
  const { mode } = useAppearance()
  useLayoutEffect(() => setAlertMode(mode), [mode])

  useLayoutEffect(() => {
    let openingUntil = 0
    return hostChoiceMenus((menu, onAnswer) => {
      // Ignore the second of two quick taps, which would open the same menu twice.
      if (Date.now() < openingUntil) {
        onAnswer(menu.cancelButtonIndex)
        return
      }
      openingUntil = Date.now() + OPENING_MS
      const id = newId()
      const onClosing = (answer: number) => {
        openingUntil = 0
        menu.onClosing(answer)
      }
      const onGone = (answer: number) => {
        setOpenMenus((menus) => menus.filter((open) => open.id !== id))
        onAnswer(answer)
      }
      setOpenMenus((menus) => [...menus, { id, menu: { ...menu, onClosing }, onGone }])
    })
  }, [])
  return (
    <SheetsAbove>
      {children}
      {openMenus.map(({ id, menu, onGone }) => (
        <MenuSheet key={id} menu={menu} onGone={onGone} />
      ))}
    </SheetsAbove>
  )
}
