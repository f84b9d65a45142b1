import { monthKeyOfDay, yearOfMonth } from '@fendles/core/dates/dayKeys'
import { dayKeyInZone } from '@fendles/core/dates/zones'
import { ACTION } from '@fendles/core/wording/action'
import { failure } from '@fendles/core/wording/failure'
import { Card } from '@fendles/design/cards/Card'
import { MessageLine } from '@fendles/design/messages/MessageLine'
import { untouchable } from '@fendles/design/motion/untouchable'
import { SkeletonRows } from '@fendles/design/skeleton/SkeletonRows'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { UnderlineTabs } from '@fendles/design/tabs/UnderlineTabs'
import { layout, space } from '@fendles/design/tokens'
import { useIsFocused, useScrollToTop } from 'expo-router'
import { startTransition, useEffect, useRef, useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useMoment } from '../../base/dates/useMoment'
import { useFrameInsets } from '../../base/frame/chrome/useFrameInsets'
import { Pager, usePager } from '../../base/frame/Pager'
import { ScreenFrame } from '../../base/frame/ScreenFrame'
import { useCalendarStoreReads } from '../../parts/phone-calendar/useCalendarStoreReads'
import { CalendarTitle } from './CalendarTitle'
import type { Moved } from './calendarView'
import { MonthView } from './month/MonthView'
import { monthsAround, sameDayOfMonth, weeksOfMonth } from './month/monthList'
import { TodayButton } from './TodayButton'
import { TimelineView } from './timeline/TimelineView'
import { useCalendarDays } from './useCalendarDays'
import { useCurrentDay } from './useCurrentDay'
import { YearSheet } from './year/YearSheet'

const views = [
  { key: 'month', label: 'Month', hint: 'Shows the weeks of each month' },
  { key: 'timeline', label: 'Timeline', hint: 'Shows the events and tasks of each day' },
] as const

type CalendarView = (typeof views)[number]['key']

/** After this time, the timeline is drawn in the background, so that it appears immediately when it is chosen. */
const PRERENDER_DELAY_MS = 1500

export function CalendarScreen() {
  const { now, zone } = useMoment()
  const todayKey = dayKeyInZone(now, zone)
  const current = useCurrentDay<CalendarView>(todayKey)
  const pager = usePager()
  const front = views[pager.page]?.key ?? 'month'
  const [showsYear, setShowsYear] = useState(false)
  const [drawsAll, setDrawsAll] = useState(false)
  useEffect(() => {
    const timer = setTimeout(setDrawsAll, PRERENDER_DELAY_MS, true)
    return () => clearTimeout(timer)
  }, [])

  const isFocused = useIsFocused()
  const shownMonth = monthKeyOfDay(current.day)
  // Keeps the events of this month up to date with the phone's own calendar.
  useCalendarStoreReads({
    focused: isFocused,
    days: [`${shownMonth}-01`, sameDayOfMonth(shownMonth, 31)],
  })

  // First read only the visible month, because computing the events of the months around it can take a while.
  const [readsAll, setReadsAll] = useState(false)
  const range = readsAll ? monthsAround(shownMonth) : weeksOfMonth(shownMonth)
  const read = useCalendarDays(range, todayKey)
  useEffect(() => {
    if (read.isFetched) startTransition(() => setReadsAll(true))
  }, [read.isFetched])

  const goToday = () => current.goTo(todayKey)
  const scrollTarget = useRef({ scrollToTop: goToday })
  useEffect(() => {
    scrollTarget.current.scrollToTop = goToday
  })
  // Tapping the calendar's tab while it is open returns to today.
  useScrollToTop(scrollTarget)

  const { month, day, dayRequest, scrolledView, onMove } = current
  const choose = (view: CalendarView) => {
    setDrawsAll(true)
    pager.goTo(views.findIndex(({ key }) => key === view))
  }
  const viewProps = (view: CalendarView) => ({
    days: read.days,
    todayKey,
    day,
    follows: scrolledView !== null && scrolledView !== view,
    dayRequest,
    onMove: (to: Moved) => onMove(view, to),
    isInFront: view === front,
  })
  return (
    <ScreenFrame
      testID="calendar"
      fills
      eyebrow={String(yearOfMonth(month))}
      name="Calendar"
      title={<CalendarTitle month={month} onPress={() => setShowsYear(true)} />}
      controls={<TodayButton todayKey={todayKey} onPress={goToday} />}
      band={
        <UnderlineTabs
          label="Calendar views"
          tabs={views}
          position={pager.position}
          selected={front}
          onPress={choose}
          testID="calendar-views"
        />
      }
    >
      <Pager
        pager={pager}
        pages={[
          <MonthView key="month" {...viewProps('month')} onYear={() => setShowsYear(true)} />,
          drawsAll || front === 'timeline' ? (
            <TimelineView key="timeline" {...viewProps('timeline')} />
          ) : (
            <CalendarPlaceholder key="timeline" />
          ),
        ]}
      />
      {read.isError && <DaysNotLoadedNotice onRetry={read.readAgain} />}
      <YearSheet
        visible={showsYear}
        day={day}
        todayKey={todayKey}
        onClose={() => setShowsYear(false)}
        onChoose={(chosen) => {
          setShowsYear(false)
          current.goTo(chosen)
        }}
      />
    </ScreenFrame>
  )
}

/** Shown if the person swipes to a view that hasn't been drawn yet. */
function CalendarPlaceholder() {
  const { top } = useFrameInsets()
  const breath = useSkeletonBreath()
  return (
    <View {...untouchable} style={{ paddingTop: top }}>
      <SkeletonRows
        breath={breath}
        rows={8}
        meta={false}
        accessibilityLabel="Loading the calendar"
        testID="calendar-reading"
      />
    </View>
  )
}

function DaysNotLoadedNotice({ onRetry }: { onRetry(): void }) {
  const { top } = useFrameInsets()
  return (
    <View style={[styles.place, { top: top + space.s2 }]}>
      <Card>
        <MessageLine
          kind="failure"
          text={failure({ verb: 'read', object: 'all of these days' })}
          action={{ label: ACTION.tryAgain, onPress: onRetry }}
        />
      </Card>
    </View>
  )
}

const styles = StyleSheet.create({
  place: { position: 'absolute', left: layout.gutter, right: layout.gutter },
})
