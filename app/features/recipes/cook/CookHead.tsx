import { RECIPE_LAYOUT } from '@fendles/app/parts/recipes/recipeLayout'
import { RECIPE_WORDING } from '@fendles/app/parts/recipes/recipeWording'
import { AppText } from '@fendles/design'
import { GlyphButton } from '@fendles/design/controls/GlyphButton'
import { ClearIcon } from '@fendles/design/glyphs/icons'
import { PlainPressable } from '@fendles/design/motion/PlainPressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, size, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { useSafeAreaInsets } from 'react-native-safe-area-context'

type Props = {
  onClose(): void
  /** Undefined if no cooking session is open. */
  steps?: { index: number; count: number }
  onIngredients?(): void
}

export function CookHead({ onClose, steps, onIngredients }: Props) {
  const { accent, accentSoft } = useTheme().color
  const { top } = useSafeAreaInsets()
  return (
    <View style={[styles.head, { paddingTop: Math.max(top, space.s2) + space.s1 }]}>
      <View style={styles.row}>
        <GlyphButton glyph={ClearIcon} label="Close" onPress={onClose} />
        {steps && <Counter {...steps} />}
        {onIngredients && (
          <PlainPressable
            target="chip"
            onPress={onIngredients}
            testID="cook-ingredients"
            style={[styles.ingredients, { backgroundColor: accentSoft }]}
          >
            <AppText type="control" color={accent}>
              {RECIPE_WORDING.ingredients}
            </AppText>
          </PlainPressable>
        )}
      </View>
      {steps && <Progress {...steps} />}
    </View>
  )
}

type StepsProps = { index: number; count: number }

function Counter({ index, count }: StepsProps) {
  if (index >= count) return <View style={styles.counter} />
  return (
    <AppText
      type="blockTitle"
      tabular
      aria-label={`Step ${index + 1} of ${count}`}
      testID="cook-counter"
      style={styles.counter}
    >
      {`${index + 1} of ${count}`}
    </AppText>
  )
}

function Progress({ index, count }: StepsProps) {
  const { accent, well } = useTheme().color
  const share = Math.min(1, (index + 1) / count)
  return (
    <View aria-hidden style={[styles.track, { backgroundColor: well }]}>
      <View style={[styles.done, { backgroundColor: accent, width: `${share * 100}%` }]} />
    </View>
  )
}

const styles = StyleSheet.create({
  head: {
    width: '100%',
    maxWidth: RECIPE_LAYOUT.cookWidth,
    alignSelf: 'center',
    gap: space.s2,
    paddingHorizontal: space.s4,
    paddingBottom: space.s2,
  },
  row: { flexDirection: 'row', alignItems: 'center', gap: space.s2, marginLeft: -space.s3 },
  counter: { flex: 1 },
  ingredients: {
    minHeight: size.search,
    justifyContent: 'center',
    paddingHorizontal: space.s4,
    borderRadius: radius.pill,
  },
  track: { height: 6, overflow: 'hidden', borderRadius: radius.pill },
  done: { height: '100%', borderRadius: radius.pill },
})
