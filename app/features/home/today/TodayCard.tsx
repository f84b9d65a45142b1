import { openTasksTab } from '@fendles/app/base/frame/navigation/openTask'
import { TaskCardPart } from '@fendles/app/parts/tasks/TaskCardPart'
import { useUnfolded } from '@fendles/app/parts/tasks/unfolded'
import { Card } from '@fendles/design/cards/Card'
import { layout } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { HomeSectionProps } from '../HomeSectionProps'
import { SectionHead } from '../SectionHead'
import { todayItems } from './todayItems'
import { useTodayCard } from './useTodayCard'

export function TodayCard(props: HomeSectionProps) {
  const card = useTodayCard(props)
  const unfolded = useUnfolded()
  if (card === null) return null
  return (
    <View style={styles.section}>
      <SectionHead title="Tasks" all="tasks" onSeeAll={openTasksTab} testID="see-all-tasks" />
      <Card padding={0} testID="today-card">
        <View style={styles.lines}>
          {todayItems(card, { unfolded, zone: props.zone }).map(
            (item) => item.kind !== 'head' && <TaskCardPart key={item.key} item={item} />,
          )}
        </View>
      </Card>
    </View>
  )
}

const styles = StyleSheet.create({
  section: { gap: layout.titleGap },
  lines: { paddingHorizontal: layout.cardPadding },
})
