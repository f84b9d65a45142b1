import { keepTextFocus } from '@fendles/design/keyboard/keepTextFocus'
import { useTheme } from '@fendles/design/theme/useTheme'
import { size, space } from '@fendles/design/tokens'
import { Pressable, StyleSheet, View } from 'react-native'
import { SHEET_GRAB_BAND } from './sheetGeometry'

const SLOP = { top: 12, bottom: 4 }

/** The handle at the top of the sheet. */
export function SheetGrabBand({ onPress }: { onPress(): void }) {
  const { stone } = useTheme().color
  return (
    <Pressable
      role="button"
      aria-label="Open as a full page"
      testID="composer-grab"
      onPress={onPress}
      {...keepTextFocus}
      hitSlop={SLOP}
      style={styles.band}
    >
      <View style={[styles.bar, { backgroundColor: stone }]} />
    </Pressable>
  )
}

const styles = StyleSheet.create({
  band: { height: SHEET_GRAB_BAND, alignItems: 'center', paddingTop: space.s2 },
  bar: { width: size.grabberWidth, height: size.grabberHeight, borderRadius: 3 },
})
