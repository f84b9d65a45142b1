import { StyleSheet, View } from 'react-native'
import { SEPARATOR_INSET } from './denseRowLayout'

type Props = { color: string; left?: number; right?: number }

export function RowSeparator({ color, left = SEPARATOR_INSET, right = SEPARATOR_INSET }: Props) {
  return <View style={[styles.line, { left, right, backgroundColor: color }]} />
}

const styles = StyleSheet.create({ line: { position: 'absolute', bottom: 0, height: 1 } })
