import { StyleSheet, View } from 'react-native'
import { useV2Theme } from '../theme/useV2Theme'
import { SECTION_RULE_GAP } from './sheetChrome'

/** The line between two sections of a sheet. */
export function SheetSectionRule() {
  const { color } = useV2Theme()
  return <View aria-hidden style={[styles.rule, { backgroundColor: color.hairline }]} />
}

const styles = StyleSheet.create({ rule: { height: 1, marginVertical: SECTION_RULE_GAP } })
