import { pillLabel, pillWording, type WhenField } from '@fendles/app/base/dates/whenSheet'
import type { WhenSpan } from '@fendles/app/base/dates/whenSpan'
import { AppText } from '@fendles/design'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, radius, size, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

type Props = {
  label: string
  fields: readonly WhenField[]
  span: WhenSpan
  today: string
  open: WhenField
  onOpen(field: WhenField): void
}

/** The start or end of an event, with buttons for its day and time. */
export function PillLine({ label, fields, span, today, open, onOpen }: Props) {
  const { accent, accentSoft, ink, well, hairlineOnCard } = useTheme().color
  return (
    <View style={[styles.line, { borderBottomColor: hairlineOnCard }]}>
      <AppText type="callout" style={styles.label}>
        {label}
      </AppText>
      {fields.map((field) => (
        <PlainPressable
          key={field}
          target="chip"
          aria-label={pillLabel(span, field, today)}
          aria-expanded={field === open}
          onPress={() => onOpen(field)}
          testID={`when-${field}`}
          style={[
            styles.pill,
            // The border is for dark mode, where the sheet's background is almost as light as that of the button.
            field === open
              ? { backgroundColor: accentSoft, borderColor: accentSoft }
              : { backgroundColor: well, borderColor: hairlineOnCard },
          ]}
        >
          <AppText type="subhead" tabular numberOfLines={1} color={field === open ? accent : ink}>
            {pillWording(span, field, today)}
          </AppText>
        </PlainPressable>
      ))}
    </View>
  )
}

const styles = StyleSheet.create({
  line: {
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    justifyContent: 'flex-end',
    gap: space.s2,
    minHeight: layout.rowMin,
    paddingVertical: space.s2,
    borderBottomWidth: StyleSheet.hairlineWidth,
  },
  label: { flexGrow: 1 },
  pill: {
    minHeight: size.chip,
    justifyContent: 'center',
    paddingHorizontal: space.s3,
    borderWidth: 1,
    borderRadius: radius.pill,
  },
})
