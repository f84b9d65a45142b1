import { AppText } from '@fendles/design'
import { CalendarIcon } from '@fendles/design/glyphs/icons'
import { ClearX } from '@fendles/design/glyphs/sizedGlyphs'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, radius, size, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

/** The day that a new task gets, which can be taken off. */
export function DayChip({ label, onRemove }: { label: string; onRemove(): void }) {
  const { accent, accentSoft } = useTheme().color
  return (
    <View style={[styles.chip, { backgroundColor: accentSoft }]} testID="day-chip">
      <CalendarIcon color={accent} size={icon.mark} />
      <AppText type="subhead" color={accent} numberOfLines={1} style={styles.label}>
        {label}
      </AppText>
      <PlainPressable
        target="glyph"
        aria-label={`Remove the day, ${label}`}
        onPress={onRemove}
        style={styles.clear}
      >
        <ClearX color={accent} size={12} />
      </PlainPressable>
    </View>
  )
}

const styles = StyleSheet.create({
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    flexShrink: 1,
    minHeight: size.chip,
    paddingLeft: 10,
    borderRadius: radius.pill,
  },
  label: { flexShrink: 1, marginLeft: 6 },
  clear: { paddingVertical: space.s2, paddingHorizontal: 10 },
})
