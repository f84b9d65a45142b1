import { useActiveTimezone } from '@fendles/app/base/dates/useActiveTimezone'
import { screenColumn } from '@fendles/app/base/frame/chrome/screenColumn'
import { groupBy } from '@fendles/core/values/groupBy'
import { useSkeletonBreath } from '@fendles/design/skeleton/useSkeletonBreath'
import { useFontScale } from '@fendles/design/type/fontScale'
import { Fragment, useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { type HostInstance, View } from 'react-native'
import Animated, { useAnimatedReaction } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import type { CalendarViewProps } from '../calendarView'
import { PinchArea } from '../PinchArea'
import { useCalendarList } from '../useCalendarList'
import { usePageKeys } from '../usePageKeys'
import { MonthName } from './MonthName'
import type { MonthDrawing } from './monthDrawing'
import {
  END_OF_LIST,
  monthAt,
  monthOfWeek,
  openingY,
  type RowHeights,
  rowsBetween,
  spotAt,
  weekAt,
  widened,
  yOf,
} from './monthList'
import { STEPS, type Step, smallestHeight, stepHeightsFor } from './monthZoom'
import { moveDayFocus } from './moveDayFocus'
import { useDrawnWeeks } from './useDrawnWeeks'
import { useMonthZoom } from './useMonthZoom'
import { WeekRow } from './WeekRow'
import { lineHeightsFor, minStepHeights, textScaleOf } from './weekLayout'

type Props = CalendarViewProps & {
  step: Step
  onStep(step: Step): void
  onYear(): void
  height: number
  /** How much of the list the tab bar covers at the bottom. */
  covered: number
}

/** All months in one scrolling list. */
export function MonthColumn(props: Props) {
  const { day, isInFront, days, todayKey, step, height, covered } = props
  const fontScale = useFontScale()
  const lines = lineHeightsFor(fontScale)
  const nameHeight = Math.ceil(NAME_HEIGHT * textScaleOf(fontScale))
  const heights = stepHeightsFor(height - covered, minStepHeights(lines))
  const rowHeights = { name: nameHeight, week: heights[step] }

  const [startY] = useState(() => openingY(day, rowHeights, height - covered))
  const [startRows] = useState(() => rowsBetween(startY, startY + height, rowHeights))
  const weeks = useDrawnWeeks(startRows, (visible) => {
    // Zooming out makes the weeks smaller, so more of them come into view.
    const maxVisible = Math.ceil(height / smallestHeight(heights)) + 1
    return widened(visible, Math.max(0, maxVisible - (visible.last - visible.first + 1)))
  })
  const [isZooming, setZooming] = useState(false)
  const { list, scroll, scroller, glidesTo } = useCalendarList({
    ...props,
    startY,
    // Don't scroll by less than half the height of a week.
    yOfDay: (next) => ({
      y: openingY(next, rowHeights, height - covered),
      near: heights[step] / 2,
    }),
    onJump: (y) => weeks.drawAt(rowsBetween(y, y + height, rowHeights)),
  })
  const restingY = useRef<number | null>(null)
  const zoom = useMonthZoom({
    list,
    scroll,
    heights,
    nameHeight,
    step,
    onBegin() {
      setZooming(true)
      weeks.drawNear()
    },
    onSettle(next, y) {
      setZooming(false)
      if (next !== step) restingY.current = y
      props.onStep(next)
    },
    onYear: props.onYear,
  })
  const { height: weekHeight, shift } = zoom.rows

  useAnimatedReaction(
    () => {
      const top = scroll.get() - shift.get()
      return rowsBetween(top, top + height, { name: nameHeight, week: weekHeight.get() })
    },
    (visible, before) => {
      const isSame = visible.first === before?.first && visible.last === before.last
      if (before !== null && !isSame) scheduleOnRN(weeks.follow, visible)
    },
  )
  const reportMonth = (month: number) => {
    if (isInFront) props.onMove({ month: monthAt(month) })
  }
  useAnimatedReaction(
    () => {
      const y = scroll.get() - shift.get() + TITLE_POSITION * height
      return rowsBetween(y, y, { name: nameHeight, week: weekHeight.get() }).first
    },
    (week, before) => {
      if (before === null) return
      const month = monthOfWeek(week)
      if (month !== monthOfWeek(before)) scheduleOnRN(reportMonth, month)
    },
  )

  // When the heights change, keep the same week at the top.
  const laidOut = useRef<RowHeights>(rowHeights)
  const glideGoal = useEffectEvent(glidesTo)
  useLayoutEffect(() => {
    const before = laidOut.current
    laidOut.current = { name: nameHeight, week: heights[step] }
    const alreadyResized = weekHeight.get() === heights[step] && before.name === nameHeight
    // A zoom ends at `restingY`, but the list may have been too short to scroll there until now.
    // If the list was gliding to a day, jump to that day.
    const goal = restingY.current ?? glideGoal()
    if (goal !== null) scroll.set(goal)
    else if (!alreadyResized) scroll.set(yOf(spotAt(scroll.get(), before), laidOut.current))
    restingY.current = null
    weekHeight.set(heights[step])
    list.current?.scrollTo({ y: scroll.get(), animated: false })
  }, [nameHeight, heights[step], step, scroll, weekHeight, list, heights])

  const drawing: MonthDrawing = {
    days,
    todayKey,
    zone: useActiveTimezone(),
    heights,
    nameHeight,
    lines,
    zoomed: zoom.rows,
    breath: useSkeletonBreath(),
  }
  const area = useRef<HostInstance>(null)
  const zoomBy = (by: number) => {
    const next = STEPS.find((one) => one === step + by)
    if (next) zoom.zoomTo(next, (height - covered) / 2)
  }
  const focusBy = (by: number) => () => moveDayFocus(area.current, by, day)
  usePageKeys(area, {
    '+': () => zoomBy(1),
    '=': () => zoomBy(1),
    '-': () => zoomBy(-1),
    ArrowLeft: focusBy(-1),
    ArrowRight: focusBy(1),
    ArrowUp: focusBy(-7),
    ArrowDown: focusBy(7),
    PageUp: focusBy(-28),
    PageDown: focusBy(28),
  })
  const { rows, ready } = weeks
  // During a zoom, the list must be long enough for the largest step.
  const contentHeight = yOf(END_OF_LIST, { name: nameHeight, week: heights[isZooming ? 3 : step] })
  const months = groupBy(between(rows.first, rows.last), monthOfWeek)
  return (
    <PinchArea pinch={zoom.pinch} testID="months">
      <Animated.ScrollView
        {...scroller}
        scrollEnabled={!isZooming}
        contentContainerStyle={{ height: contentHeight + covered }}
      >
        <View ref={area} style={screenColumn}>
          {[...months].map(([month, rowsOfMonth]) => (
            <Fragment key={month}>
              <MonthName month={month} drawing={drawing} step={step} onZoom={zoomBy} />
              {rowsOfMonth.map((row) => {
                const isReady = ready !== null && ready.first <= row && row <= ready.last
                const week = weekAt(row)
                return (
                  <WeekRow
                    key={row}
                    week={week}
                    stop={week.days.some((one) => one.day === day) ? day : undefined}
                    steps={isReady ? STEPS : ONE_STEP[step]}
                    drawing={drawing}
                  />
                )
              })}
            </Fragment>
          ))}
        </View>
      </Animated.ScrollView>
    </PinchArea>
  )
}

/** The title names the month at this point of the visible list. 0 is the top edge, 1 the bottom edge. */
const TITLE_POSITION = 0.25

const ONE_STEP: Record<Step, readonly Step[]> = { 1: [1], 2: [2], 3: [3] }

const NAME_HEIGHT = 44

function between(first: number, last: number): number[] {
  return Array.from({ length: last - first + 1 }, (_, index) => first + index)
}
