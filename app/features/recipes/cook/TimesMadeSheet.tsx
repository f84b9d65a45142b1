import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { useToday } from '@fendles/app/base/dates/useToday'
import { useUnsavedEdits } from '@fendles/app/base/frame/useUnsavedEdits'
import { servingsWording } from '@fendles/app/parts/recipes/recipeFacts'
import { spokenDayWording } from '@fendles/core/dates/dayWording'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import { liveRecordsOf } from '@fendles/core/recipes/records/liveRecords'
import { recipeHistory } from '@fendles/core/recipes/records/recipeHistory'
import { recipeMadeCount } from '@fendles/core/things/recipeMadeCount'
import { factLine } from '@fendles/core/wording/factLine'
import { AppText, Row, SheetShell } from '@fendles/design'
import { AppSheet } from '@fendles/design/sheets/AppSheet'
import { useInnerPage } from '@fendles/design/sheets/useInnerPage'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet } from 'react-native'
import type { OpenedRecipe } from '../openedRecipe'
import { type MadeEntry, TimeMadeForm } from './TimeMadeForm'

type Props = { opened: OpenedRecipe; visible: boolean; onClose(): void }

export function TimesMadeSheet({ visible, onClose, opened }: Props) {
  const edits = useUnsavedEdits()
  const close = () => edits.discardAfterAsking(onClose)
  return (
    <AppSheet visible={visible} hideHandle busy={edits.hasEdits} onClose={close}>
      <TimesMade opened={opened} edits={edits} onClose={onClose} />
    </AppSheet>
  )
}

type ListProps = Omit<Props, 'visible'> & { edits: ReturnType<typeof useUnsavedEdits> }

function TimesMade({ opened, edits, onClose }: ListProps) {
  const [edited, setEdited] = useState<MadeEntry | 'new' | null>(null)
  const toList = () => setEdited(null)
  const leaveForm = () => edits.discardAfterAsking(toList)
  useInnerPage(edited !== null, leaveForm)
  const zone = useActiveTimezone()
  const today = dayKeyInZone(useToday(zone), zone)
  const { thing, recipe } = opened
  if (edited) {
    const entry = edited === 'new' ? null : edited
    const on = { onEdits: edits.onEdits, onDone: toList, onCancel: leaveForm }
    return <TimeMadeForm opened={opened} entry={entry} {...on} />
  }
  const entries = liveRecordsOf(recipe.state.records, 'occurrence').map((record) => ({
    ...record,
    occurredAt: record.content.occurredAt,
  }))
  const { newestFirst, withoutDate } = recipeHistory(recipeMadeCount(thing), entries)
  return (
    <SheetShell
      title="Times made"
      onClose={onClose}
      buttons={[{ label: 'Add a time', onPress: () => setEdited('new') }]}
      testID="times-made"
    >
      {newestFirst.map((entry) => {
        const { occurredAt, note, cookingServings } = entry.content
        return (
          <Row
            key={entry.id}
            title={spokenDayWording(dayKeyInZone(occurredAt, zone), today) ?? occurredAt}
            fact={factLine([servingsWording(cookingServings), note]) ?? undefined}
            chevron
            onPress={() => setEdited(entry)}
            testID="time-made"
          />
        )
      })}
      <Remainder count={withoutDate} hasOthers={newestFirst.length > 0} />
    </SheetShell>
  )
}

function Remainder({ count, hasOthers }: { count: number; hasOthers: boolean }) {
  const { secondary } = useTheme().color
  if (count === 0 && hasOthers) return null
  const times = count === 1 ? 'once' : `${count} times`
  const words =
    count === 0 ? 'Not made yet' : `Made ${times}${hasOthers ? ' more' : ''}, without a date`
  return (
    <AppText type="callout" color={secondary} style={styles.rest}>
      {words}
    </AppText>
  )
}

const styles = StyleSheet.create({
  rest: { paddingHorizontal: layout.gutter, paddingVertical: space.s4 },
})
