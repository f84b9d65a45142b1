import { useFootSignal } from '@fendles/app/base/frame/chrome/footSignal'
import { RECIPE_LAYOUT } from '@fendles/app/parts/recipes/recipeLayout'
import { AppText } from '@fendles/design'
import { CaretLeftIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, radius, space } from '@fendles/design/tokens'
import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

type Props = {
  isFirst: boolean
  isLast: boolean
  onBack(): void
  /** Null on the page after the last step, which has its own buttons. */
  onNext: (() => void) | null
}

/** Buttons for the previous and next step, large enough to press with an elbow. */
export function CookFoot({ isFirst, isLast, onBack, onNext }: Props) {
  const { accent, onAccent, well, ink, tertiary } = useTheme().color
  const { bottom } = useSafeAreaInsets()
  const [height, setHeight] = useState(0)
  useFootSignal(height)
  return (
    <View
      onLayout={({ nativeEvent }) => setHeight(nativeEvent.layout.height)}
      style={[styles.foot, { paddingBottom: bottom + space.s3 }]}
    >
      <PlainPressable
        target="chip"
        aria-label="Previous step"
        disabled={isFirst}
        onPress={onBack}
        testID="cook-back"
        style={[styles.button, styles.back, { backgroundColor: well }]}
      >
        <CaretLeftIcon color={isFirst ? tertiary : ink} size={icon.empty} />
      </PlainPressable>
      {onNext && (
        <PlainPressable
          target="chip"
          aria-label={isLast ? 'Done' : 'Next step'}
          onPress={onNext}
          testID="cook-next"
          style={[styles.button, styles.next, { backgroundColor: accent }]}
        >
          <AppText type="title" color={onAccent}>
            {isLast ? 'Done' : 'Next'}
          </AppText>
        </PlainPressable>
      )}
    </View>
  )
}

const styles = StyleSheet.create({
  foot: {
    width: '100%',
    maxWidth: RECIPE_LAYOUT.cookWidth,
    alignSelf: 'center',
    flexDirection: 'row',
    gap: space.s3,
    paddingHorizontal: space.s4,
    paddingTop: space.s2,
  },
  button: {
    minHeight: 72,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.pill,
  },
  back: { width: 96 },
  next: { flex: 1 },
})
