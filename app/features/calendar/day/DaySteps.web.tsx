import { GlyphButton } from '@fendles/design/controls/GlyphButton'
import { CaretLeftIcon, CaretRightIcon } from '@fendles/design/glyphs/icons'
import { size } from '@fendles/design/tokens'
import { StyleSheet, View } from 'react-native'
import type { DayStepsProps } from './DaySteps'

const hasMouse = window.matchMedia('(hover: hover) and (pointer: fine)').matches

export function DaySteps({ onStep }: DayStepsProps) {
  if (!hasMouse) return null
  return (
    <View style={styles.steps}>
      <GlyphButton
        label="Previous day"
        glyph={CaretLeftIcon}
        onPress={() => onStep(-1)}
        style={styles.step}
      />
      <GlyphButton
        label="Next day"
        glyph={CaretRightIcon}
        onPress={() => onStep(1)}
        style={styles.step}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  steps: { flexDirection: 'row' },
  step: { width: size.control, height: size.control },
})
