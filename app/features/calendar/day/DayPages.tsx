import { Pager, usePager } from '@fendles/app/base/frame/Pager'
import { PageTitle } from '@fendles/app/base/frame/PageTitle'
import { useStartOnDay } from '@fendles/app/parts/capture/useStartOnDay'
import { useEventActions } from '@fendles/app/parts/events/eventActions'
import { useCalendarStoreReads } from '@fendles/app/parts/phone-calendar/useCalendarStoreReads'
import { useTaskHoldActions } from '@fendles/app/parts/tasks/useTaskHoldActions'
import type { CalendarEvent } from '@fendles/core/events/calendarEvent'
import { announce } from '@fendles/design/messages/announce'
import { haptic } from '@fendles/design/motion/haptics'
import { useIsFocused } from 'expo-router'
import { useDeferredValue, useEffect, useEffectEvent, useRef, useState } from 'react'
import { type HostInstance, StyleSheet, View } from 'react-native'
import { MoveEventSheet } from '../MoveEventSheet'
import { usePageKeys } from '../usePageKeys'
import { DayPane } from './DayPane'
import { DayTop } from './DayTop'
import { dayAt, isAtStripEnd, pageOfDay, pagesAround, stripAround } from './dayStrip'
import { spokenDayTitle } from './dayTitle'
import { useDaySteps } from './useDaySteps'
import { useDaysAround } from './useDaysAround'
import { useEventMenu } from './useEventMenu'
import { useTickOnDay } from './useTickOnDay'

type Props = {
  firstDay: string
  todayKey: string
  zone: string
  hourHeight: number
  onHourHeight(height: number): void
  /** Called when another day has been visible for a moment. */
  onTurned(day: string): void
  /** Called at the first or last page if the calendar has more days. The caller then shows new pages around `day`. */
  onStripEnd(day: string): void
}

const PAGE_SETTLE_MS = 400

export function DayPages(props: Props) {
  const { firstDay, todayKey, zone, hourHeight, onHourHeight, onTurned, onStripEnd } = props
  const [strip] = useState(() => stripAround(firstDay))
  const pager = usePager(pageOfDay(strip, firstDay))
  const day = dayAt(strip, pager.page)
  const dayTitle = spokenDayTitle(day, todayKey)
  const data = useDaysAround(day, todayKey)

  // The pages next to the new one are drawn a little later, so that they don't slow down the page change.
  const middle = useDeferredValue(pager.page)
  const step = useDaySteps({ drawn: middle, count: strip.count, goTo: pager.goTo })
  const settle = useEffectEvent(() => {
    if (isAtStripEnd(strip, pager.page)) onStripEnd(day)
    onTurned(day)
  })
  const tellDay = useEffectEvent(() => announce(dayTitle))
  const previousDay = useRef(day)
  useEffect(() => {
    if (previousDay.current === day) return
    previousDay.current = day
    haptic('pageTurn')
    tellDay()
    const timer = setTimeout(settle, PAGE_SETTLE_MS)
    return () => clearTimeout(timer)
  }, [day])

  const page = useRef<HostInstance>(null)
  usePageKeys(page, { ArrowLeft: () => step(-1), ArrowRight: () => step(1) })

  const [eventToMove, setEventToMove] = useState<CalendarEvent | null>(null)
  const { move } = useEventActions()
  const eventMenu = useEventMenu(setEventToMove)
  const taskMenu = useTaskHoldActions()
  const { tickOn, tickedOn } = useTickOnDay()
  useStartOnDay(day)
  useCalendarStoreReads({ focused: useIsFocused(), days: [day, day] })
  const pages = pagesAround(strip, middle)
  const days = pages.map((page) => ({ page, day: dayAt(strip, page) }))
  const actions = { eventMenu, taskMenu, tickOn }
  // If loading is quick, wait for it, so that the days appear complete. If it is slow, show placeholders.
  const showsDays = data.isRead || data.isError || data.takesLong
  return (
    <>
      <PageTitle title={dayTitle} />
      <View ref={page} style={styles.page}>
        <DayTop
          days={days}
          page={pager.page}
          position={pager.position}
          todayKey={todayKey}
          onStep={step}
        />
        <Pager
          pager={pager}
          among={{ count: strip.count, first: pages[0] ?? 0 }}
          names={days.map((one) => one.day)}
          pages={days.map(
            (one) =>
              showsDays && (
                <DayPane
                  key={one.day}
                  day={one.day}
                  todayKey={todayKey}
                  zone={zone}
                  data={data}
                  actions={actions}
                  tickedHere={tickedOn(one.day)}
                  hourHeight={hourHeight}
                  onHourHeight={onHourHeight}
                />
              ),
          )}
        />
      </View>
      <MoveEventSheet
        event={eventToMove}
        onClose={() => setEventToMove(null)}
        onPick={(event, to) => {
          setEventToMove(null)
          // Use the latest version, because another device may have changed the event while the sheet was open.
          const events = [...data.events.values()].flat()
          void move(events.find(({ id }) => id === event.id) ?? event, to)
        }}
      />
    </>
  )
}

const styles = StyleSheet.create({ page: { flex: 1 } })
