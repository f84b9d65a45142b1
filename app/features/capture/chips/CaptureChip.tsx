import { FaceStack } from '@fendles/app/parts/sharing/FaceStack'
import type { SharingLine } from '@fendles/core/sharing/sharingLine'
import { AppText } from '@fendles/design'
import { CalendarIcon, CaretDownIcon, ClearIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, radius, size, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'

type Props = {
  label: string
  /** Something has been chosen. Pressing the chip undoes that. */
  lit: boolean
  spokenLabel: string
  /** The chip shows a day, and pressing it chooses that day. */
  isDay?: boolean
  sharing?: SharingLine | null
  onPress(): void
  testID: string
}

export function CaptureChip({ label, lit, spokenLabel, isDay = false, sharing, ...props }: Props) {
  const { onPress, testID } = props
  const { well, hairlineOnCard, ink, card, accent, accentSoft } = useTheme().color
  const litPaint = isDay ? { ground: accentSoft, words: accent } : { ground: ink, words: card }
  const paint = lit ? litPaint : { ground: well, words: ink }
  // The border is needed in dark mode, where a sheet has nearly the same brightness as the chip.
  const borderColor = lit ? paint.ground : hairlineOnCard
  return (
    <PlainPressable
      target="chip"
      haptic="chipToggle"
      aria-label={sharing ? `${spokenLabel}, ${sharing.spokenLabel}` : spokenLabel}
      onPress={onPress}
      testID={testID}
    >
      <View style={[styles.chip, { backgroundColor: paint.ground, borderColor }]}>
        {isDay && <CalendarIcon color={paint.words} size={icon.mark} />}
        <AppText type="subhead" color={paint.words} numberOfLines={1} style={styles.label}>
          {label}
        </AppText>
        {sharing && (
          <FaceStack
            people={sharing.faces}
            spokenLabel={sharing.spokenLabel}
            size="xs"
            color={paint.words}
          />
        )}
        {lit && <ClearIcon color={paint.words} size={12} />}
        {!lit && !isDay && <CaretDownIcon color={paint.words} size={12} />}
      </View>
    </PlainPressable>
  )
}

const styles = StyleSheet.create({
  chip: {
    flexDirection: 'row',
    alignItems: 'center',
    gap: 6,
    minHeight: size.chip,
    maxWidth: size.cardLarge,
    paddingHorizontal: space.s3,
    borderWidth: 1,
    borderRadius: radius.pill,
  },
  label: { flexShrink: 1 },
})
