import { useNow } from '@fendles/app/base/dates/useNow'
import { LowWindow } from '@fendles/app/base/frame/chrome/LowWindow'
import { screenColumn } from '@fendles/app/base/frame/chrome/screenColumn'
import { useHeight } from '@fendles/app/base/frame/chrome/useHeight'
import { openEventBox } from '@fendles/app/parts/capture/quickAddBox'
import { dayMinuteAt } from '@fendles/core/dates/dayMinutes'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import type { ThingId } from '@fendles/core/ids/recordId'
import type { TaskRow } from '@fendles/core/tasks/taskRow'
import { layout as screen } from '@fendles/design/tokens'
import { useFontScale } from '@fendles/design/type/fontScale'
import { MAX_FONT_SIZE_MULTIPLIER } from '@fendles/design/type/typeScale'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { DayBand } from './DayBand'
import { DayBody } from './DayBody'
import { DayNotice } from './DayNotice'
import { DayActionsProvider, type DaysActions } from './dayActions'
import { layoutDay } from './dayLayout'
import { buildDayPage } from './dayPage'
import { useDayFolds } from './useDayFolds'
import type { DaysAround } from './useDaysAround'

type Props = {
  day: string
  todayKey: string
  zone: string
  data: DaysAround
  actions: DaysActions
  tickedHere: ReadonlySet<ThingId>
  hourHeight: number
  onHourHeight(height: number): void
}

export function DayPane(props: Props) {
  const { day, todayKey, zone, data, actions, tickedHere } = props
  const { hourHeight, onHourHeight } = props
  const { events, tasks, notes, waitsForPhone } = data
  const isRead = data.isRead && !waitsForPhone(day)
  const folds = useDayFolds()
  const textScale = Math.min(useFontScale(), MAX_FONT_SIZE_MULTIPLIER)
  const above = useHeight()
  const [scrolledTo, setScrolledTo] = useState<number | null>(null)
  const nowMinute = useNowMinute(day === todayKey ? zone : null)
  // Keep this below the last hook. Further up, the React Compiler wouldn't memoize the page, so it would be built on
  // every render.
  const page = buildDayPage({
    day,
    todayKey,
    zone,
    events: events.get(day) ?? NOTHING,
    tasks,
    tickedHere,
  })
  const layout = layoutDay(page, { hourHeight, textScale, opened: folds.opened })
  const { eventMenu, taskMenu, tickOn } = actions
  const dayActions = {
    eventMenu,
    taskMenu,
    tick: (task: TaskRow, done: boolean) => tickOn(day, task, done),
    addEvent: (hour: number) => openEventBox({ day, minute: hour * 60 }),
  }
  return (
    <DayActionsProvider value={dayActions}>
      <View style={styles.pane} testID={`day-${day}`}>
        <LowWindow headHeight={above.height}>
          <View {...above.props} style={styles.above}>
            <DayNotice day={day} data={data} />
            <DayBand rows={page.band} />
          </View>
          <DayBody
            key={hourHeight}
            layout={layout}
            startAt={scrolledTo}
            nowMinute={nowMinute}
            isRead={isRead}
            done={page.done}
            saved={notes.filter(({ createdAt }) => dayKeyInZone(createdAt, zone) === day)}
            folds={folds}
            onHourHeight={(change) => {
              setScrolledTo(change.scrolledTo)
              onHourHeight(change.hourHeight)
            }}
          />
        </LowWindow>
      </View>
    </DayActionsProvider>
  )
}

function useNowMinute(zone: string | null): number | null {
  const [next, setNext] = useState(0)
  const now = useNow(zone === null ? [] : [next])
  if (zone !== null && now >= next) setNext((Math.floor(now / MINUTE) + 1) * MINUTE)
  return zone === null ? null : dayMinuteAt(now, zone).minute
}

const MINUTE = 60_000

const NOTHING: readonly never[] = []

const styles = StyleSheet.create({
  pane: { flex: 1 },
  above: { ...screenColumn, paddingHorizontal: screen.gutter, gap: 10, paddingBottom: 10 },
})
