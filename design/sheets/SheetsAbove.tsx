import { BottomSheetModalProvider } from '@gorhom/bottom-sheet'
import { createContext, type ReactNode, useContext, useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'

type Change = (count: (open: number) => number) => void

const ChangeOpenCount = createContext<Change>(() => {})

/** Shows the sheets that are opened inside it above its children. */
export function SheetsAbove({ children }: { children: ReactNode }) {
  const [openCount, setOpenCount] = useState(0)
  return (
    <ChangeOpenCount value={setOpenCount}>
      <BottomSheetModalProvider>
        <View
          // Only for Android, where screen readers would otherwise read the screen before the sheet. `useFocusTrap` does
          // the same on iPhones and in browsers.
          importantForAccessibility={openCount > 0 ? 'no-hide-descendants' : 'auto'}
          // Otherwise this view would only exist while a sheet is open, and web views inside would reload.
          collapsable={false}
          style={styles.children}
        >
          {children}
        </View>
      </BottomSheetModalProvider>
    </ChangeOpenCount>
  )
}

/** Hides what is below an open sheet from screen readers on Android. */
export function useHideBelowSheet(isOpen: boolean): void {
  const changeOpenCount = useContext(ChangeOpenCount)
  useEffect(() => {
    if (!isOpen) return
    changeOpenCount((open) => open + 1)
    return () => changeOpenCount((open) => open - 1)
  }, [changeOpenCount, isOpen])
}

const styles = StyleSheet.create({ children: { flex: 1 } })
