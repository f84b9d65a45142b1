import { newId } from '@fendles/core/ids/recordId'
import { BottomSheetModalProvider } from '@gorhom/bottom-sheet'
import { type ReactNode, useLayoutEffect, useState } from 'react'
import { useAppearance } from '../theme/AppearanceProvider'
import { setAlertMode } from './alertMode'
import { MenuSheet } from './MenuSheet'
import { hostChoiceMenus, type MenuForm } from './showChoiceMenu'

type OpenMenu = { id: string; menu: MenuForm; onGone(answer: number): void }

/** Where menus and all other sheets open. The app has one, around every screen. */
export function ChoiceMenuHost({ children }: { children: ReactNode }) {
  const [openMenus, setOpenMenus] = useState<OpenMenu[]>([])
  const { mode } = useAppearance()
  useLayoutEffect(() => setAlertMode(mode), [mode])

  useLayoutEffect(
    () =>
      hostChoiceMenus((menu, onAnswer) => {
        const id = newId()
        const onGone = (answer: number) => {
          setOpenMenus((menus) => menus.filter((open) => open.id !== id))
          onAnswer(answer)
        }
        setOpenMenus((menus) => [...menus, { id, menu, onGone }])
      }),
    [],
  )
  return (
    <BottomSheetModalProvider>
      {children}
      {openMenus.map(({ id, menu, onGone }) => (
        <MenuSheet key={id} menu={menu} onGone={onGone} />
      ))}
    </BottomSheetModalProvider>
  )
}
