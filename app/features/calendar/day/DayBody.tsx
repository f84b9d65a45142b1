import { screenColumn } from '@fendles/app/base/frame/chrome/screenColumn'
import { useFrameInsets } from '@fendles/app/base/frame/chrome/useFrameInsets'
import type { NoteRowText } from '@fendles/client/reads/notes/noteLists'
import type { TaskRow } from '@fendles/core/tasks/taskRow'
import { useTheme } from '@fendles/design/theme/useTheme'
import { layout as screen, space } from '@fendles/design/tokens'
import { useEffectEvent, useLayoutEffect, useRef, useState } from 'react'
import { type HostInstance, StyleSheet, useWindowDimensions, View } from 'react-native'
import Animated, {
  useAnimatedScrollHandler,
  useAnimatedStyle,
  useSharedValue,
} from 'react-native-reanimated'
import { PinchArea } from '../PinchArea'
import { usePageKeys } from '../usePageKeys'
import { DayHours } from './DayHours'
import { DayLists } from './DayLists'
import { type DayLayout, yOfMinute } from './dayLayout'
import type { DayFolds } from './useDayFolds'
import { useHourPinch } from './useHourPinch'
import { usePushDown } from './useStretch'

type Props = {
  layout: DayLayout
  /** The initial scroll position. Null for the default one. */
  startAt: number | null
  nowMinute: number | null
  isRead: boolean
  done: readonly TaskRow[]
  saved: readonly NoteRowText[]
  folds: DayFolds
  /** `scrolledTo` is the scroll position after the pinch. */
  onHourHeight(change: { hourHeight: number; scrolledTo: number }): void
}

/** The part of a day's page that scrolls: its hours and the lists below them. */
export function DayBody(props: Props) {
  const { layout, startAt, nowMinute, isRead, done, saved, folds, onHourHeight } = props
  const { bottom } = useFrameInsets()
  const viewable = useWindowDimensions().height
  const scroll = useRef<Animated.ScrollView>(null)
  const initialY = startAt ?? initialOffset(layout, { nowMinute, viewable })
  const [mountOffset] = useState({ x: 0, y: initialY })
  // The initial position can change until the day's contents are known.
  const [start, setStart] = useState({ y: initialY, isKnown: isRead })
  if (!start.isKnown && (isRead || initialY !== start.y)) setStart({ y: initialY, isKnown: isRead })
  const scrolled = useSharedValue(mountOffset.y)
  const onScroll = useAnimatedScrollHandler(({ contentOffset }) => scrolled.set(contentOffset.y))
  const { live, pinch, scaledStyle } = useHourPinch({
    layout,
    dayTop: DAY_TOP,
    onLand: ({ hourHeight, moved }) =>
      onHourHeight({ hourHeight, scrolledTo: Math.max(0, scrolled.get() + moved) }),
  })
  const body = useRef<HostInstance>(null)
  const zoom = (by: number) => () => {
    const y = scrolled.get() + viewable * ZOOM_CENTRE_SHARE
    pinch.onBegin(y)
    pinch.onChange(by, y)
    pinch.onEnd(0)
  }
  usePageKeys(body, { '+': zoom(ZOOM_FACTOR), '=': zoom(ZOOM_FACTOR), '-': zoom(1 / ZOOM_FACTOR) })
  const hoursDrawn = layout.segments
    .filter(({ kind }) => kind === 'hours')
    .reduce((sum, { from, to }) => sum + (to - from) / 60, 0)
  const pushed = usePushDown({ live, hourHeight: layout.hourHeight }, hoursDrawn)

  const { hairline } = useTheme().color
  const edgeOpacity = useAnimatedStyle(() => ({ opacity: Math.min(1, scrolled.get() / DAY_TOP) }))

  const lastStartY = useRef(mountOffset.y)
  const scrollToStart = useEffectEvent((y: number) => {
    const hasScrolled = Math.abs(scrolled.get() - lastStartY.current) > 1
    if (hasScrolled) return
    lastStartY.current = y
    scrolled.set(y)
    scroll.current?.scrollTo({ y, animated: false })
  })
  useLayoutEffect(() => scrollToStart(start.y), [start.y])
  return (
    <View ref={body} style={styles.body}>
      <Animated.View style={[styles.edge, { backgroundColor: hairline }, edgeOpacity]} />
      <Animated.ScrollView
        ref={scroll}
        onScroll={onScroll}
        scrollEventThrottle={16}
        contentOffset={mountOffset}
        contentContainerStyle={[styles.column, { paddingBottom: bottom + space.s4 }]}
        testID="day-body"
      >
        <PinchArea pinch={pinch}>
          <Animated.View style={[styles.content, scaledStyle]}>
            <DayHours
              layout={layout}
              live={live}
              nowMinute={nowMinute}
              isRead={isRead}
              onOpen={folds.toggleFold}
            />
            <Animated.View style={pushed}>
              <DayLists {...folds} done={done} saved={saved} />
            </Animated.View>
          </Animated.View>
        </PinchArea>
      </Animated.ScrollView>
    </View>
  )
}

function initialOffset(
  layout: DayLayout,
  { nowMinute, viewable }: { nowMinute: number | null; viewable: number },
): number {
  const first = layout.segments.flatMap(({ things }) => things)[0]
  const minute = nowMinute ?? first?.from ?? 0
  const tooFarDown = yOfMinute(layout, minute) - viewable * MAX_TOP_SHARE
  return tooFarDown > layout.hourHeight ? tooFarDown : 0
}

/** Leaves room for the label of the first hour. */
const DAY_TOP = space.s3
/**
 * The point that stays in place when zooming with "+" and "-": its distance from the top of the scroll area, as a share
 * of the window's height.
 */
const ZOOM_CENTRE_SHARE = 0.3
const ZOOM_FACTOR = 1.25
/**
 * The page opens scrolled down if the current time, or else the first event or task, would be further down than about
 * this share of the window's height.
 */
const MAX_TOP_SHARE = 0.4

const styles = StyleSheet.create({
  body: { flex: 1 },
  // Separates the part that scrolls from what is above it.
  edge: { height: 1 },
  column: { ...screenColumn, flexGrow: 1 },
  content: { paddingTop: DAY_TOP, paddingHorizontal: screen.gutter, gap: space.s5 },
})
