import type { ComponentProps } from 'react'
import { StyleSheet, View } from 'react-native'
import { PillButton } from '../controls/PillButton'
import { grid } from '../grid'
import { useV2Theme } from '../theme/useV2Theme'
import { FOOTER_BUTTON_TOP_OFFSET, SHEET_FOOTER_HEIGHT } from './sheetChrome'
import { sheetPaint } from './sheetPaint'

/** The one button at a sheet's bottom, which also covers the room of the home indicator. */
export function SheetFooterButton(props: Omit<ComponentProps<typeof PillButton>, 'style'>) {
  const { hairline } = sheetPaint(useV2Theme())
  return (
    <View style={[styles.footer, { borderTopColor: hairline }]}>
      <PillButton {...props} style={styles.button} />
    </View>
  )
}

const styles = StyleSheet.create({
  footer: { height: SHEET_FOOTER_HEIGHT, borderTopWidth: 1 },
  // The hairline takes the other point.
  button: { marginTop: FOOTER_BUTTON_TOP_OFFSET - 1, marginHorizontal: grid.margin },
})
