import { Pressable, StyleSheet, View } from 'react-native'
import { useV2Theme } from '../theme/useV2Theme'

/** Dims what lies behind a sheet; with `onPress` a tap on it closes the sheet. */
export function SheetScrim(props: { onPress?(): void; accessibilityLabel?: string }) {
  const { onPress, accessibilityLabel = 'Close' } = props
  const { color } = useV2Theme()
  const style = [StyleSheet.absoluteFill, { backgroundColor: color.scrim }]
  if (!onPress) return <View style={style} />
  return <Pressable role="button" aria-label={accessibilityLabel} onPress={onPress} style={style} />
}
