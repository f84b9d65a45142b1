import { StyleSheet, View } from 'react-native'
import { withAlpha } from '../colour/colourText'
import type { Glyph } from '../glyphs/icons'
import { PlainPressable } from '../motion/PlainPressable'
import { useTheme } from '../theme/useTheme'
import { radius, size, space } from '../tokens'
import { AppText } from '../type/AppText'

type Segment = { label: string; glyph?: Glyph }

type Props = {
  /** What the segments choose, for screen readers. */
  label: string
  items: readonly Segment[]
  active: number
  onChange(index: number): void
  testID?: string
}

export function Segmented({ label: listLabel, items, active, onChange, testID }: Props) {
  const { color, card, sheet, mode } = useTheme()
  // In dark mode, the surface colour hardly differs from the well behind it.
  const fill = mode === 'dark' ? withAlpha(color.ink, 0.12) : sheet.backgroundColor
  const raised = { ...card.shadow, backgroundColor: fill }
  return (
    <View
      role="tablist"
      aria-label={listLabel}
      testID={testID}
      style={[styles.track, { backgroundColor: color.well }]}
    >
      {items.map(({ label, glyph: Drawing }, index) => {
        const isActive = index === active
        const ink = isActive ? color.ink : color.secondary
        return (
          <PlainPressable
            target="still"
            key={label}
            onPress={() => onChange(index)}
            role="tab"
            aria-selected={isActive}
            style={[styles.segment, isActive && raised]}
          >
            {Drawing && <Drawing color={ink} size={18} />}
            <AppText type="subhead" color={ink}>
              {label}
            </AppText>
          </PlainPressable>
        )
      })}
    </View>
  )
}

const styles = StyleSheet.create({
  track: {
    alignSelf: 'flex-start',
    minHeight: size.control,
    flexDirection: 'row',
    gap: 2,
    padding: 2,
    borderRadius: radius.md,
  },
  segment: {
    minHeight: size.control - 4,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: 6,
    paddingHorizontal: space.s3,
    borderRadius: radius.md - 2,
  },
})
