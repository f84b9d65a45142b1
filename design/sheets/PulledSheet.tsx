import BottomSheet, { type BottomSheetProps } from '@gorhom/bottom-sheet'
import { type RefObject, useRef, useState } from 'react'
import { StyleSheet } from 'react-native'
import { useAnimatedReaction, useSharedValue } from 'react-native-reanimated'
import { scheduleOnRN } from 'react-native-worklets'
import { sheetAnimation } from '../motion/motion'
import { useTheme } from '../theme/useTheme'
import { radius } from '../tokens'
import { SheetBackground } from './SheetBackground'

type Props = Pick<
  BottomSheetProps,
  | 'snapPoints'
  | 'index'
  | 'animatedPosition'
  | 'animatedIndex'
  | 'animationConfigs'
  | 'activeOffsetY'
  | 'failOffsetX'
  | 'handleComponent'
  | 'style'
  | 'children'
> & {
  ref: RefObject<BottomSheet | null>
  /** Called with the snap point that the sheet starts to move to. */
  onMove(snapIndex: number): void
}

/** A sheet that is part of a screen and can be dragged up. */
export function PulledSheet({ animationConfigs = sheetAnimation, onMove, ...props }: Props) {
  const { sheet } = useTheme()
  const ownTop = useSharedValue(0)
  const top = props.animatedPosition ?? ownTop
  /** The last snap point that the sheet moved to while it was visible. */
  const snapIndex = useRef(props.index ?? 0)
  /** Whether the sheet still has to go back to `snapIndex`. */
  const isDropped = useRef(false)
  /** While the screen is hidden, the sheet moves without animation, so that nobody sees it go back. */
  const [isHidden, setIsHidden] = useState(false)

  // In browsers, a screen below another one has no height, so the sheet drops to its lowest snap point. The person
  // hasn't closed it, so it goes back when the screen is visible again.
  function drop(): void {
    isDropped.current = snapIndex.current !== 0
    setIsHidden(true)
  }
  function goBack(): void {
    if (isDropped.current) props.ref.current?.snapToIndex(snapIndex.current)
  }
  function follow(_from: number, to: number, _top: number, nextTop: number): void {
    if (nextTop === 0) {
      drop()
      return
    }
    setIsHidden(false)
    if (!isDropped.current) {
      snapIndex.current = to
      onMove(to)
    } else if (to === snapIndex.current) {
      isDropped.current = false
    } else {
      goBack()
    }
  }
  useAnimatedReaction(
    () => top.get() > 0,
    (isVisible, before) => {
      if (before !== null && isVisible !== before) scheduleOnRN(isVisible ? goBack : drop)
    },
  )
  return (
    <BottomSheet
      {...props}
      animatedPosition={top}
      animationConfigs={isHidden ? NO_ANIMATION : animationConfigs}
      onAnimate={follow}
      animateOnMount={false}
      enableDynamicSizing={false}
      enableOverDrag={false}
      // Prevents browsers from scrolling the whole sheet to show a focused element.
      detached
      backgroundComponent={SheetBackground}
      backgroundStyle={[
        styles.surface,
        sheet.shadow,
        { backgroundColor: sheet.backgroundColor, borderColor: sheet.borderColor },
        { borderTopWidth: sheet.borderWidth },
      ]}
      accessible={false}
      accessibilityRole={null}
      accessibilityLabel={null}
    />
  )
}

const NO_ANIMATION = { duration: 0 }

const styles = StyleSheet.create({
  surface: { borderTopLeftRadius: radius.xl, borderTopRightRadius: radius.xl },
})
