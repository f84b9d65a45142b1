import { screenColumn } from '@fendles/app/base/frame/chrome/screenColumn'
import { dayNumberOf, monthKeyOfDay, shiftDay } from '@fendles/core/dates/dayKeys'
import { type ReactNode, useLayoutEffect, useRef, useState } from 'react'
import { type HostInstance, View } from 'react-native'
import Animated, { useAnimatedReaction } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import type { CalendarViewProps } from '../calendarView'
import { MONTH_COUNT, monthAt, sameDayOfMonth } from '../month/monthList'
import { moveDayFocus } from '../month/moveDayFocus'
import { useCalendarList } from '../useCalendarList'
import { usePageKeys } from '../usePageKeys'

type Props = CalendarViewProps & {
  height: number
  /** How much of the list the tab bar covers at the bottom. */
  covered: number
  rowHeight: number
  renderDay(day: string, top: number): ReactNode
}

const EXTRA_ROWS = 6

/** Lists every day of a hundred years, but only draws those in or near view. */
export function TimelineList(props: Props) {
  const { day, isInFront, onMove, height, covered, rowHeight, renderDay } = props
  const [first, setFirst] = useState(() => rowOfDay(day))
  const { list, scroll, scroller } = useCalendarList({
    ...props,
    startY: first * rowHeight,
    yOfDay: (next) => ({ y: rowOfDay(next) * rowHeight, near: 1 }),
    onJump: (y) => setFirst(Math.round(y / rowHeight)),
  })

  const follow = (row: number) => {
    setFirst(row)
    if (isInFront) onMove({ month: monthKeyOfDay(dayAt(row)), day: dayAt(row) })
  }
  useAnimatedReaction(
    // A day counts as the top one while more than half of it is visible.
    () => Math.round(scroll.get() / rowHeight),
    (row, before) => {
      if (before !== null && row !== before) scheduleOnRN(follow, row)
    },
  )
  const rowHeightBefore = useRef(rowHeight)
  useLayoutEffect(() => {
    scroll.set((scroll.get() / rowHeightBefore.current) * rowHeight)
    rowHeightBefore.current = rowHeight
    list.current?.scrollTo({ y: scroll.get(), animated: false })
  }, [rowHeight, scroll, list])

  const area = useRef<HostInstance>(null)
  const focusBy = (by: number) => () => moveDayFocus(area.current, by, day)
  usePageKeys(area, { ArrowUp: focusBy(-1), ArrowDown: focusBy(1) })

  const from = Math.max(0, first - EXTRA_ROWS)
  const to = Math.min(DAY_COUNT, first + Math.ceil(height / rowHeight) + EXTRA_ROWS)
  const rows = Array.from({ length: to - from }, (_, index) => from + index)
  return (
    <Animated.ScrollView
      {...scroller}
      contentContainerStyle={{ height: DAY_COUNT * rowHeight + covered }}
    >
      <View ref={area} style={screenColumn}>
        {rows.map((row) => renderDay(dayAt(row), row * rowHeight))}
      </View>
    </Animated.ScrollView>
  )
}

// The timeline has one row for each day that the month view has.

const FIRST_DAY = `${monthAt(0)}-01`

const LAST_ROW = rowFor(sameDayOfMonth(monthAt(MONTH_COUNT - 1), 31))

const DAY_COUNT = LAST_ROW + 1

function dayAt(row: number): string {
  return shiftDay(FIRST_DAY, row)
}

/** For a day before or after the timeline, returns the first or last row. */
function rowOfDay(day: string): number {
  return Math.min(LAST_ROW, Math.max(0, rowFor(day)))
}

function rowFor(day: string): number {
  return dayNumberOf(day) - dayNumberOf(FIRST_DAY)
}
