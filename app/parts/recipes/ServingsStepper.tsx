import { AppText } from '@fendles/design'
import { CapturePlusIcon, type Glyph, MinusIcon } from '@fendles/design/glyphs/icons'
import { announce } from '@fendles/design/messages/announce'
import { SurfacePressable } from '@fendles/design/motion/SurfacePressable'
import { useTheme } from '@fendles/design/theme/useTheme'
import { icon, radius, size, space } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import { RECIPE_WORDING } from './recipeWording'
import {
  servingsCanDecrease,
  servingsDown,
  servingsNumber,
  servingsUp,
  servingsWord,
} from './shown/servingSteps'

type Props = {
  /** Null if it isn't known how many servings the recipe makes. */
  servings: number | null
  isEstimated?: boolean
  /** Null if the servings can't be changed. */
  onChange: ((servings: number) => void) | null
}

export function ServingsStepper({ servings, isEstimated = false, onChange }: Props) {
  const { secondary } = useTheme().color
  const { about, spoken } = RECIPE_WORDING
  const currentServings = servings ?? 0
  const number = servings === null ? '–' : servingsNumber(servings)
  const change = (next: number) => {
    onChange?.(next)
    announce(`${servingsNumber(next)} ${servingsWord(next)}`)
  }
  return (
    <View style={styles.row}>
      {onChange && (
        <StepButton
          glyph={MinusIcon}
          label={spoken.fewerServings}
          isDisabled={!servingsCanDecrease(currentServings)}
          onPress={() => change(servingsDown(currentServings))}
          testID="servings-fewer"
        />
      )}
      <View accessible style={styles.value}>
        <AppText type="headline" tabular testID="servings">
          {isEstimated ? `${about} ${number}` : number}
        </AppText>
        <AppText type="caption" color={secondary}>
          {servingsWord(servings)}
        </AppText>
      </View>
      {onChange && (
        <StepButton
          glyph={CapturePlusIcon}
          label={spoken.moreServings}
          onPress={() => change(servingsUp(currentServings))}
          testID="servings-more"
        />
      )}
    </View>
  )
}

type StepProps = {
  glyph: Glyph
  label: string
  isDisabled?: boolean
  onPress(): void
  testID: string
}

function StepButton({ glyph: Drawing, label, isDisabled = false, onPress, testID }: StepProps) {
  const { accent, accentSoft, tertiary, well, wellDeep } = useTheme().color
  return (
    <SurfacePressable
      aria-label={label}
      disabled={isDisabled}
      onPress={onPress}
      testID={testID}
      surface={(isPressed) => [
        styles.button,
        { backgroundColor: isDisabled ? well : isPressed ? wellDeep : accentSoft },
      ]}
    >
      <Drawing color={isDisabled ? tertiary : accent} size={icon.mark} />
    </SurfacePressable>
  )
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', gap: space.s1 },
  value: { minWidth: 60, alignItems: 'center', paddingHorizontal: space.s1 },
  button: {
    width: size.control,
    height: size.control,
    alignItems: 'center',
    justifyContent: 'center',
    borderRadius: radius.pill,
  },
})
