import { screenColumn } from '@fendles/app/base/frame/chrome/screenColumn'
import { Pager, usePager } from '@fendles/app/base/frame/Pager'
import { isUsingKeyboard } from '@fendles/design/keyboard/isUsingKeyboard'
import { duration } from '@fendles/design/motion/motion'
import { PulledSheet } from '@fendles/design/sheets/PulledSheet'
import { space } from '@fendles/design/tokens'
import type BottomSheet from '@gorhom/bottom-sheet'
import { type ReactNode, useDeferredValue, useEffect, useEffectEvent, useRef } from 'react'
import { type HostInstance, StyleSheet, useWindowDimensions } from 'react-native'
import Animated, {
  useAnimatedReaction,
  useAnimatedStyle,
  withTiming,
} from 'react-native-reanimated'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { scheduleOnRN } from 'react-native-worklets'
import { useProvideNotePageAction } from '../../pageActions'
import type { NoteCardKind } from '../noteCardKinds'
import type { NoteCardTab } from '../noteCardTabs'
import { CardPage } from './CardPage'
import { RailHandle, RailHandleContext } from './RailHandle'
import type { Rail } from './useRail'
import { useSteadyCard } from './useSteadyCard'

type Props = {
  rail: Rail
  tabs: readonly NoteCardTab[]
  renderCard(kind: NoteCardKind): ReactNode
  /** If set, the rail opens with this card. */
  opensOn: NoteCardKind | undefined
  /** Hides the rail while the person writes, which leaves more room for the text. */
  isAway: boolean
}

/** A note's cards side by side, on a sheet that can be pulled up over the note. */
export function CardRail({ rail, tabs, renderCard, opensOn, isAway }: Props) {
  const { heights, tops, snapIndex, setSnapIndex, isPlaced, setHandleHeight } = rail
  const { bottom } = useSafeAreaInsets()
  const window = useWindowDimensions()
  const width = Math.min(window.width, screenColumn.maxWidth)
  const pager = usePager()
  const sheetRef = useRef<BottomSheet>(null)
  const appearing = useAnimatedStyle(() => ({
    opacity: withTiming(isPlaced ? 1 : 0, { duration: duration.fadeIn }),
  }))
  // Draw the first card before the others.
  const hasAll = useDeferredValue(true, false)

  /** The snap point that the sheet is at or moving to. Sending it there again would stop a drag. */
  const sheetSnapIndex = useRef(snapIndex)
  /** The snap point that a button press sent the sheet to, until it arrives. */
  const sentTo = useRef<number | null>(null)
  useEffect(() => {
    if (snapIndex === sheetSnapIndex.current) return
    sheetSnapIndex.current = snapIndex
    sentTo.current = snapIndex
    sheetRef.current?.snapToIndex(snapIndex)
  }, [snapIndex])
  const follow = (next: number) => {
    if (next !== sentTo.current) sentTo.current = null
    sheetSnapIndex.current = next
    setSnapIndex(next)
  }
  const arrive = (next: number) => {
    // On slow phones, a position from before the button press can be reported late. It would undo the press.
    if (sentTo.current !== null && next !== sentTo.current) return
    sentTo.current = null
    follow(next)
  }
  // If a finger moves the sheet exactly to a snap point, there is nothing left to animate, so
  // `onMove` isn't called. Watch the sheet's position instead.
  useAnimatedReaction(
    () => tops.findIndex((top) => Math.abs(top - rail.top.get()) < 1),
    (next, before) => {
      if (next !== before && next !== -1) scheduleOnRN(arrive, next)
    },
  )
  useEffect(() => () => setHandleHeight(0), [setHandleHeight])

  const kinds = tabs.map(({ kind }) => kind)
  useSteadyCard({ kinds, pager, isClosed: snapIndex === 0 })
  useProvideNotePageAction('openCard', (kind) => {
    const page = kinds.indexOf(kind)
    if (page === -1) return
    pager.goTo(page)
    if (snapIndex === 0) setSnapIndex(1)
  })

  const button = useRef<HostInstance>(null)
  const isFocusInCards = useRef(false)
  // While the rail is closed, most rows are below the window's edge, and the next key would press one unseen.
  useEffect(() => {
    if (snapIndex === 0 && isFocusInCards.current && isUsingKeyboard()) button.current?.focus()
  }, [snapIndex])

  const full = heights.length - 1
  const firstTab = opensOn ? kinds.indexOf(opensOn) : -1
  const hasOpened = useRef(false)
  const openFirstTab = useEffectEvent(() => {
    pager.jumpTo(firstTab)
    setSnapIndex(full)
  })
  useEffect(() => {
    if (!isPlaced || firstTab === -1 || hasOpened.current) return
    hasOpened.current = true
    openFirstTab()
  }, [isPlaced, firstTab])

  const hidden = (heights[full] ?? 0) - (heights[snapIndex] ?? 0)
  const pages = kinds.map((kind, index) => (
    <CardPage
      key={kind}
      isShown={index === pager.page}
      isOpen={snapIndex === full}
      hidden={hidden + bottom + space.s4}
      onRowEnd={index === 0 ? rail.setRowEnd : undefined}
      onReached={() => setSnapIndex(full)}
      onFocusChange={(isInside) => {
        isFocusInCards.current = isInside
      }}
    >
      {(hasAll || index === 0) && renderCard(kind)}
    </CardPage>
  ))
  return (
    <RailHandleContext value={{ rail, tabs, pager, button }}>
      <Animated.View
        pointerEvents={isPlaced ? 'box-none' : 'none'}
        style={[styles.layer, appearing]}
        testID="card-rail"
      >
        <PulledSheet
          ref={sheetRef}
          snapPoints={isAway ? [0, ...heights.slice(1)] : heights}
          animatedPosition={rail.top}
          animatedIndex={rail.position}
          onMove={follow}
          animationConfigs={isPlaced ? undefined : NO_ANIMATION}
          activeOffsetY={VERTICAL_DRAG_THRESHOLD}
          failOffsetX={HORIZONTAL_SWIPE_THRESHOLD}
          handleComponent={RailHandle}
          style={{ width, marginHorizontal: (window.width - width) / 2 }}
        >
          <Pager pager={pager} pages={pages} names={kinds} width={width} />
        </PulledSheet>
      </Animated.View>
    </RailHandleContext>
  )
}

const NO_ANIMATION = { duration: 0 }
const VERTICAL_DRAG_THRESHOLD: [number, number] = [-8, 8]
const HORIZONTAL_SWIPE_THRESHOLD: [number, number] = [-12, 12]

const styles = StyleSheet.create({ layer: StyleSheet.absoluteFill })
