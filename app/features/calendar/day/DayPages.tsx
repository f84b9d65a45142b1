import { Pager, usePager } from '@fendles/app/base/frame/Pager'
import { PageTitle } from '@fendles/app/base/frame/PageTitle'
import { useStartOnDay } from '@fendles/app/parts/capture/useStartOnDay'
import { useEventActions } from '@fendles/app/parts/events/eventActions'
import { useCalendarStoreReads } from '@fendles/app/parts/phone-calendar/useCalendarStoreReads'
import { useTickTask } from '@fendles/app/parts/tasks/taskActions'
import { useTaskHoldActions } from '@fendles/app/parts/tasks/useTaskHoldActions'
import type { CalendarEvent } from '@fendles/core/events/calendarEvent'
import type { ThingId } from '@fendles/core/ids/recordId'
import type { TaskRow } from '@fendles/core/tasks/taskRow'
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
import { useDaysAround } from './useDaysAround'
import { useEventMenu } from './useEventMenu'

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
  // New tasks and events are on this day by default.
  useStartOnDay(day)
  // Keeps the day's events up to date with the phone's own calendar.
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

type Options = {
  /** The page that is drawn together with its neighbours. A step can't go further than those. */
  drawn: number
  count: number
  goTo(page: number): void
}

/** Returns a function that turns one page. After several quick calls, the pages turn one by one. */
function useDaySteps({ drawn, count, goTo }: Options): (by: 1 | -1) => void {
  const targetPage = useRef<number | null>(null)
  const continueToTarget = useEffectEvent(() => {
    if (targetPage.current === drawn) targetPage.current = null
    if (targetPage.current !== null) goTo(drawn + Math.sign(targetPage.current - drawn))
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: continues whenever `drawn` changes
  useEffect(() => continueToTarget(), [drawn])
  return (by) => {
    const next = Math.max(0, Math.min((targetPage.current ?? drawn) + by, count - 1))
    targetPage.current = next
    goTo(drawn + Math.sign(next - drawn))
  }
}

const NONE: ReadonlySet<ThingId> = new Set()

/**
 * Keeps a task that is ticked on a day's page among the completed tasks of that page. Otherwise it
 * would only appear on today's page, because it was completed today.
 */
function useTickOnDay() {
  const tickTask = useTickTask()
  const [ticked, setTicked] = useState<ReadonlyMap<string, ReadonlySet<ThingId>>>(new Map())
  return {
    tickedOn: (day: string) => ticked.get(day) ?? NONE,
    tickOn(day: string, task: TaskRow, done: boolean) {
      setTicked((before) => {
        const taskIds = new Set(before.get(day))
        if (done) taskIds.add(task.id)
        else taskIds.delete(task.id)
        return new Map(before).set(day, taskIds)
      })
      void tickTask({ task, done, taskName: task.parentName ?? task.text, leaves: true })
    },
  }
}

const styles = StyleSheet.create({
  page: { flex: 1 },
})
