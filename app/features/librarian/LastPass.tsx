import { catchUpDateLabel } from '@fendles/core/librarian/catchUpDateLabel'
import { AppText } from '@fendles/design'
import { Card } from '@fendles/design/cards/Card'
import { CaretRightIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, space } from '@fendles/design/tokens'
import { textStyles } from '@fendles/design/type/typography'
import { StyleSheet } from 'react-native'
import { useMoment } from '../../base/dates/useMoment'
import { useLatestRuns } from '../../parts/librarian/runs/useLatestRuns'
import { lastPass, passWording } from './runs/passWork'

const INTRODUCTION =
  'The Librarian files your notes and suggests ways to tidy your library. You can undo everything it does.'

/** What the Librarian did the last time it went through the library. */
export function LastPass({ onShowChanges }: { onShowChanges(): void }) {
  const { accent, secondary } = useTheme().color
  const { now, zone } = useMoment()
  const pass = lastPass(useLatestRuns().data ?? [])
  return (
    <Card extra={styles.card} testID="last-pass">
      {pass?.finishedAt && (
        <AppText color={secondary} style={styles.day}>
          {catchUpDateLabel(pass.finishedAt, now, zone)}
        </AppText>
      )}
      <AppText type="callout">{pass ? passWording(pass) : INTRODUCTION}</AppText>
      <PlainPressable target="chip" onPress={onShowChanges} style={styles.changes}>
        <AppText type="subhead" color={accent}>
          What changed
        </AppText>
        <CaretRightIcon color={accent} size={icon.mark} />
      </PlainPressable>
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: space.s2 },
  day: textStyles.capitalEyebrow,
  changes: {
    alignSelf: 'flex-start',
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s1,
    marginTop: space.s1,
  },
})
