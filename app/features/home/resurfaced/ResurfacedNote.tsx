import type { Moment } from '@fendles/app/base/dates/useMoment'
import { openNote } from '@fendles/app/base/frame/navigation/openNote'
import { displayTitleOf } from '@fendles/core/note-titles/displayTitle'
import { AppText } from '@fendles/design'
import { pigmentOfStoredColour } from '@fendles/design/colour/fendleColour'
import { DismissX } from '@fendles/design/messages/DismissX'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { cardSurface, tintedSurface } from '@fendles/design/surfaces'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius } from '@fendles/design/tokens'
import { textStyles } from '@fendles/design/type/typography'
import { StyleSheet, View } from 'react-native'
import { madeWording } from './resurfacedWording'
import { useResurfacedNote } from './useResurfacedNote'

/** Shows an older note that may be useful again today. */
export function ResurfacedNote({ now, zone }: Moment) {
  const theme = useTheme()
  const { secondary } = theme.color
  const resurfaced = useResurfacedNote({ now, zone })
  if (!resurfaced) return null
  const { note, reason, today, putAway } = resurfaced
  const pigment = pigmentOfStoredColour(note.fendleColor)
  return (
    <View
      testID="resurfaced-note"
      style={[styles.card, pigment ? tintedSurface(theme, pigment) : cardSurface(theme)]}
    >
      <PlainPressable
        target="row"
        role="link"
        onPress={() => openNote(note.id)}
        style={styles.text}
      >
        <AppText color={secondary} style={styles.made}>
          {madeWording(note.createdAt, { today, zone })}
        </AppText>
        <AppText type="headline" numberOfLines={2}>
          {displayTitleOf(note)}
        </AppText>
        <AppText type="footnote" color={secondary}>
          {reason}
        </AppText>
      </PlainPressable>
      <DismissX label="Put away" color={secondary} onPress={putAway} />
    </View>
  )
}

const styles = StyleSheet.create({
  card: { flexDirection: 'row', gap: 12, paddingHorizontal: 16, borderRadius: radius.lg },
  text: { flex: 1, gap: 2, paddingVertical: 14 },
  made: textStyles.capitalEyebrow,
})
