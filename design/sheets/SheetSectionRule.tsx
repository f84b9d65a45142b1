import { StyleSheet, View } from 'react-native'
import { useTheme } from '../theme/useTheme'
import { space } from '../tokens'

export function SheetSectionRule() {
  const { color } = useTheme()
  return <View aria-hidden style={[styles.rule, { backgroundColor: color.hairline }]} />
}

const styles = StyleSheet.create({ rule: { height: 1, marginVertical: space.s3 } })
