import { newId } from '@fendles/core/ids/recordId'
import { BottomSheetModalProvider } from '@gorhom/bottom-sheet'
import { type ReactNode, useLayoutEffect, useState } from 'react'
import { useAppearance } from '../theme/AppearanceProvider'
import { setAlertMode } from './alertMode'
import { MenuSheet } from './MenuSheet'
import { hostChoiceMenus, type MenuForm } from './showChoiceMenu'

type OpenMenu = { id: string; menu: MenuForm; onGone(answer: number): void }

/** Until then the button that opens a menu can still be reached beside it. */
const RISE_MS = 500

/** Where menus open, and the sheets of screens without a library. The app has one, around every screen. */
export function ChoiceMenuHost({ children }: { children: ReactNode }) {
  const [openMenus, setOpenMenus] = useState<OpenMenu[]>([])
  const { mode } = useAppearance()
  useLayoutEffect(() => setAlertMode(mode), [mode])

  useLayoutEffect(() => {
    let risingUntil = 0
    return hostChoiceMenus((menu, onAnswer) => {
      // The second of two quick taps would put the same menu over the first.
      if (Date.now() < risingUntil) {
        onAnswer(menu.cancelButtonIndex)
        return
      }
      risingUntil = Date.now() + RISE_MS
      const id = newId()
      const onGone = (answer: number) => {
        risingUntil = 0
        setOpenMenus((menus) => menus.filter((open) => open.id !== id))
        onAnswer(answer)
      }
      setOpenMenus((menus) => [...menus, { id, menu, onGone }])
    })
  }, [])
  return (
    <BottomSheetModalProvider>
      {children}
      {openMenus.map(({ id, menu, onGone }) => (
        <MenuSheet key={id} menu={menu} onGone={onGone} />
      ))}
    </BottomSheetModalProvider>
  )
}
