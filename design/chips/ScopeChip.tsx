import { StyleSheet, View } from 'react-native'
import type { FendlePigment } from '../colour/fendleColour'
import { CaretDownIcon } from '../glyphs/icons'
import { useTheme } from '../theme/useTheme'
import { AppText } from '../type/AppText'
import { MAX_FONT_SIZE_MULTIPLIER } from '../type/typeScale'
import { ChipBase } from './ChipBase'
import { ChipLabel } from './ChipLabel'
import { scopeChipColours } from './chipColours'
import { chip, rollUpCounterStyle } from './chipGeometry'

const INACTIVE_LABEL = 'Fendle'

type Common = {
  onPress(): void
  maxWidth?: number
  testID?: string
}

type ActiveProps = Common & {
  leafName: string
  /** Null if the fendle has no colour. */
  pigment: FendlePigment | null
  /** The number of nested fendles that the list also includes. */
  includedSubFendles: number
  onClear(): void
}

type Props = ({ state: 'inactive' } & Common) | ({ state: 'active' } & ActiveProps)

/** Shows the fendle that a list is filtered by, and opens the picker for choosing another. */
export function ScopeChip(props: Props) {
  return (
    <View style={{ maxWidth: props.maxWidth }}>
      {props.state === 'active' ? <ActiveScopeChip {...props} /> : <InactiveScopeChip {...props} />}
    </View>
  )
}

function InactiveScopeChip({ onPress, testID }: Common) {
  const { color } = useTheme()
  return (
    <ChipBase onPress={onPress} testID={testID} accessibilityLabel="Filter by fendle">
      <ChipLabel color={color.secondary}>{INACTIVE_LABEL}</ChipLabel>
      <View style={styles.caret}>
        <CaretDownIcon color={color.secondary} size={chip.caretSize} />
      </View>
    </ChipBase>
  )
}

function ActiveScopeChip({ leafName, pigment, includedSubFendles, ...props }: ActiveProps) {
  const { onPress, onClear, testID } = props
  const colours = scopeChipColours(pigment, useTheme().color)
  return (
    <ChipBase
      onPress={onPress}
      testID={testID}
      fill={colours.fill}
      selected
      accessibilityLabel={`${leafName} filter active`}
      clear={{ onPress: onClear, label: `Clear ${leafName} filter`, color: colours.clear }}
    >
      <ChipLabel color={colours.text}>{leafName}</ChipLabel>
      {includedSubFendles > 0 && (
        <AppText
          maxFontSizeMultiplier={MAX_FONT_SIZE_MULTIPLIER}
          style={[styles.counter, { color: colours.counter }]}
        >
          +{includedSubFendles}
        </AppText>
      )}
    </ChipBase>
  )
}

const styles = StyleSheet.create({
  caret: { marginLeft: chip.caretGap },
  counter: { ...rollUpCounterStyle, marginLeft: chip.counterGap, flexShrink: 0 },
})
