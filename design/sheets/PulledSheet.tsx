import BottomSheet, { type BottomSheetProps } from '@gorhom/bottom-sheet'
import type { Ref } from 'react'
import { StyleSheet } from 'react-native'
import { sheetAnimation } from '../motion/motion'
import { useTheme } from '../theme/useTheme'
import { radius } from '../tokens'
import { SheetBackground } from './SheetBackground'

type Props = Pick<
  BottomSheetProps,
  | 'snapPoints'
  | 'index'
  | 'onAnimate'
  | 'animatedPosition'
  | 'animatedIndex'
  | 'animationConfigs'
  | 'activeOffsetY'
  | 'failOffsetX'
  | 'handleComponent'
  | 'style'
  | 'children'
> & { ref: Ref<BottomSheet> }

/** A sheet that is part of a screen and can be dragged up. */
export function PulledSheet({ animationConfigs = sheetAnimation, ...props }: Props) {
  const { sheet } = useTheme()
  return (
    <BottomSheet
      {...props}
      animationConfigs={animationConfigs}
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

const styles = StyleSheet.create({
  surface: { borderTopLeftRadius: radius.xl, borderTopRightRadius: radius.xl },
})
