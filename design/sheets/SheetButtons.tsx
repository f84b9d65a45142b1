import { StyleSheet, View } from 'react-native'
import { PillButton } from '../controls/PillButton'
import { grid } from '../grid'
import { useTheme } from '../theme/useTheme'
import { space } from '../tokens'
import type { SheetStyle } from './SheetHeader'

export type SheetButton = {
  label: string
  variant?: 'primary' | 'secondary'
  enabled?: boolean
  onPress(): void
  testID?: string
}

export function SheetButtons({
  sheetVariant,
  buttons,
}: {
  sheetVariant: SheetStyle
  buttons: SheetButton[]
}) {
  const { color } = useTheme()
  const paints = {
    primary: { fill: color.accent, label: color.onAccent },
    secondary: { fill: color.sheet, label: color.ink, edge: color.hairlineOnCard },
  }
  return (
    <View style={[styles.band, { borderTopColor: color.hairlineOnCard }]}>
      {buttons.map(({ variant = 'primary', enabled = true, ...button }) => (
        <PillButton
          key={button.label}
          {...button}
          disabled={!enabled}
          paint={paints[variant]}
          haptic={sheetVariant === 'plain' ? 'sheetCommit' : undefined}
        />
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  band: {
    gap: grid.gutter,
    paddingTop: space.s3 - 1,
    paddingHorizontal: grid.margin,
    borderTopWidth: 1,
  },
})
