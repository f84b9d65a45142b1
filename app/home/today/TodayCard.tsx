import { AppText } from '@fendles/design'
import { Card } from '@fendles/design/cards/Card'
import { TextButton } from '@fendles/design/controls/TextButton'
import { layout } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { TaskCardPart } from '../../tasks/lists/TaskCardPart'
import { openTasksTab } from '../../tasks/openTask'
import { useUnfolded } from '../../tasks/unfolded'
import type { HomeSectionProps } from '../HomeSectionProps'
import { todayItems } from './todayItems'
import { useTodayCard } from './useTodayCard'

/** What is to be done today, and what is late. */
export function TodayCard(props: HomeSectionProps) {
  const card = useTodayCard(props)
  const unfolded = useUnfolded()
  if (card === null) return null
  return (
    <View style={styles.section}>
      <View style={styles.head}>
        <AppText type="headline" role="heading" aria-level={2}>
          Tasks
        </AppText>
        <TextButton
          label="See all"
          accessibilityLabel="See all tasks"
          inset={false}
          onPress={openTasksTab}
        />
      </View>
      <Card padding={0} testID="today-card">
        <View style={styles.lines}>
          {todayItems(card, { unfolded, tz: props.tz }).map(
            (item) => item.kind !== 'head' && <TaskCardPart key={item.key} item={item} />,
          )}
        </View>
      </Card>
    </View>
  )
}

const styles = StyleSheet.create({
  section: { gap: layout.titleGap },
  head: { flexDirection: 'row', alignItems: 'center', justifyContent: 'space-between' },
  lines: { paddingHorizontal: layout.cardPadding },
})
