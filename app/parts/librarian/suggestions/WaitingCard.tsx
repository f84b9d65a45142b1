import { AppText } from '@fendles/design'
import { Card } from '@fendles/design/cards/Card'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, space } from '@fendles/design/tokens'
import { families } from '@fendles/design/type/typography'
import { StyleSheet, View } from 'react-native'
import type { WaitingRow } from './waitingSources'

type Props = {
  row: WaitingRow
  action?: string
  onPress(): void
  testID?: string
}

/** A card about something that the person should decide on. */
export function WaitingCard({ row, action = 'Catch up', onPress, testID }: Props) {
  const { color } = useTheme()
  const { title, detail, count } = row
  const changes = count === null ? '' : `, ${count} ${count === 1 ? 'change' : 'changes'}`
  return (
    <Card onPress={onPress} label={`${title}. ${detail} ${action}${changes}.`} testID={testID}>
      <AppText type="headline" numberOfLines={2}>
        {title}
      </AppText>
      <View style={styles.row}>
        <AppText type="footnote" color={color.secondary} numberOfLines={3} style={styles.detail}>
          {detail}
        </AppText>
        <View style={styles.end}>
          <AppText type="subhead" color={color.accent}>
            {action}
          </AppText>
          {count !== null && (
            <View style={[styles.pill, { backgroundColor: color.accent }]}>
              <AppText style={[styles.count, { color: color.onAccent }]}>{count}</AppText>
            </View>
          )}
        </View>
      </View>
    </Card>
  )
}

const styles = StyleSheet.create({
  // With large text, the button moves below the text.
  row: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: space.s3 },
  detail: { flexGrow: 1, flexShrink: 1, flexBasis: 160 },
  end: { flexDirection: 'row', alignItems: 'center', gap: 6 },
  pill: {
    minWidth: 20,
    minHeight: 20,
    paddingHorizontal: space.s1,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.pill,
  },
  count: { fontFamily: families.sansBold, fontSize: 11, fontVariant: ['tabular-nums'] },
})
