import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import type { ReactNode } from 'react'
import { StyleSheet, View } from 'react-native'
import Svg, { Line } from 'react-native-svg'
import { useTheme } from './useTheme'

type Props = {
  /** Without it, the row isn't a button, so `onLongPress` has no effect either. */
  onPress?(): void
  onLongPress?(): void
  accessibilityLabel?: string
  selected?: boolean
  last?: boolean
  children: ReactNode
}

export function DashedRow({ onPress, selected, last = false, children, ...press }: Props) {
  const { accessibilityLabel, onLongPress } = press
  const content = (
    <>
      {children}
      {!last && <DashedRule />}
    </>
  )
  if (!onPress) return <View style={styles.row}>{content}</View>
  return (
    <PlainPressable
      target="row"
      onPress={onPress}
      onLongPress={onLongPress}
      aria-label={accessibilityLabel}
      aria-pressed={selected}
      accessibilityState={{ selected }}
      style={styles.row}
    >
      {content}
    </PlainPressable>
  )
}

/** Drawn as SVG, because iPhones can't draw a dashed border on only one side. */
function DashedRule() {
  return (
    <Svg width="100%" height={1.5} style={styles.rule}>
      <Line
        x1="0"
        y1="0.75"
        x2="100%"
        y2="0.75"
        stroke={useTheme().divider}
        strokeWidth={1.5}
        strokeDasharray="4 3"
      />
    </Svg>
  )
}

const styles = StyleSheet.create({
  row: { paddingVertical: 7, paddingHorizontal: 2 },
  rule: { position: 'absolute', left: 0, bottom: 0 },
})
