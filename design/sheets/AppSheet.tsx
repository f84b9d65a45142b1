import { BottomSheetModal } from '@gorhom/bottom-sheet'
import { type ReactNode, useEffect, useId, useRef, useState } from 'react'
import { Platform, StatusBar, StyleSheet, useWindowDimensions } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'
import { ScreenInFrontContext } from '../layers/screenInFront'
import { sheetAnimation } from '../motion/motion'
import { CarriedTheme, useTheme } from '../theme/useTheme'
import { radius } from '../tokens'
import { useOpenSheet } from './openSheets'
import { SheetBackground } from './SheetBackground'
import { SheetBody } from './SheetBody'
import { type Notice, SheetNotice } from './SheetNotice'
import { SheetHostProvider, SheetOpenContext } from './sheetContexts'
import { sheetMaxHeight, sheetTopLimit } from './sheetRules'
import { useSheetFrame } from './useSheetFrame'
import { useSheetPresentation } from './useSheetPresentation'
import { useStepAside } from './useStepAside'

type Props = {
  visible: boolean
  /** The person asks to close the sheet; the caller answers by taking `visible` back. */
  onClose(): void
  /** The sheet has gone, whatever closed it. */
  onDismissed?(): void
  /** For sheets with a close button; the others show that they can be pulled down. */
  hideHandle?: boolean
  backdropOpacity?: number
  backdropAccessibilityLabel?: string
  /** Points or shares of the window ("85%"); without them the sheet is as high as its body. */
  snapPoints?: (number | string)[]
  topInset?: number
  notice?: Notice | null
  /** A busy sheet can't be swiped away. */
  busy?: boolean
  /** False for a sheet in which something else is dragged: it would move along under the finger. */
  draggable?: boolean
  children: ReactNode
}

/** On a wide screen a sheet stands in the middle. */
const SHEET_MAX_WIDTH = 600

/**
 * Browsers scroll even what is hidden, to bring the focus into sight: a sheet that still rises would
 * end up too high. Both longer names win over the library's `overflow`, and phones know neither.
 */
const NEVER_SCROLLED = { overflowX: 'clip', overflowY: 'clip' } as object

/** The bottom sheet in which everything that rises over a screen is shown, as a rule a `SheetShell`. */
export function AppSheet({
  visible,
  onClose,
  onDismissed,
  hideHandle = false,
  backdropOpacity = 0.32,
  backdropAccessibilityLabel = 'Close',
  snapPoints,
  topInset: asked,
  notice = null,
  busy = false,
  draggable = true,
  children,
}: Props) {
  const theme = useTheme()
  const { color } = theme
  const window = useWindowDimensions()
  const { top: safeTop } = useSafeAreaInsets()
  const [closing, setClosing] = useState(false)
  const titleId = useId()
  /** A closing sheet answers nothing. */
  const isOpen = visible && !closing

  // A moving sheet still calls what it was given when it began to move.
  const answers = useRef({ isOpen, onClose, onDismissed })
  useEffect(() => {
    answers.current = { isOpen, onClose, onDismissed }
  })
  const { sheet, fade, snapIndex, presented, isDismissing, settleGone } =
    useSheetPresentation(visible)
  const { isAside, aside } = useStepAside(visible)
  useOpenSheet(visible && !isAside)
  const frame = useSheetFrame({
    answers,
    fade,
    backdropOpacity,
    backdropLabel: backdropAccessibilityLabel,
    titleId,
    presented,
    aside,
  })
  const topInset = sheetTopLimit({
    platform: Platform.OS,
    asked,
    safeTop,
    statusBarHeight: StatusBar.currentHeight,
  })

  const followMotion = (_from: number, to: number) => {
    setClosing(to === -1)
    const isSwipedAway = to === -1 && !isDismissing()
    if (isSwipedAway && answers.current.isOpen) answers.current.onClose()
  }
  const finish = () => {
    setClosing(false)
    if (settleGone()) return
    // A sheet that is swiped away while it still rises doesn't report that it moves.
    if (answers.current.isOpen) answers.current.onClose()
    answers.current.onDismissed?.()
  }

  return (
    <BottomSheetModal
      ref={sheet}
      // A menu over a sheet leaves that sheet where it is.
      stackBehavior="push"
      containerComponent={frame.container}
      backdropComponent={frame.backdrop}
      backgroundComponent={SheetBackground}
      backgroundStyle={[
        styles.surface,
        { backgroundColor: color.sheet, borderTopColor: color.hairlineOnCard },
      ]}
      handleComponent={null}
      animationConfigs={sheetAnimation}
      snapPoints={snapPoints}
      enableDynamicSizing={snapPoints === undefined}
      // Else the sheet follows what scrolls in it, and rises beyond its body.
      maxDynamicContentSize={sheetMaxHeight(window.height - safeTop)}
      topInset={topInset}
      containerStyle={NEVER_SCROLLED}
      style={{ marginHorizontal: Math.max(0, (window.width - SHEET_MAX_WIDTH) / 2) }}
      enableContentPanningGesture={draggable}
      // One that is told to go may be pulled along.
      enablePanDownToClose={!visible || (isOpen && draggable && !busy)}
      keyboardBlurBehavior={isOpen ? 'restore' : 'none'}
      accessible={false}
      accessibilityRole={null}
      accessibilityLabel={null}
      animatedIndex={snapIndex}
      onAnimate={followMotion}
      onDismiss={finish}
    >
      <CarriedTheme theme={theme}>
        <SheetHostProvider titleId={titleId}>
          <SheetOpenContext value={isOpen}>
            <ScreenInFrontContext value={!isAside}>
              <SheetBody
                fitsContent={snapPoints === undefined}
                grabber={draggable && !hideHandle}
                reachable={isOpen}
              >
                {children}
              </SheetBody>
            </ScreenInFrontContext>
            {notice && <SheetNotice notice={notice} />}
          </SheetOpenContext>
        </SheetHostProvider>
      </CarriedTheme>
    </BottomSheetModal>
  )
}

const styles = StyleSheet.create({
  surface: {
    borderTopWidth: 1,
    borderTopLeftRadius: radius.xl,
    borderTopRightRadius: radius.xl,
  },
})
