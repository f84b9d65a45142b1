import {
  type StepTextPart,
  stepMeasureFromLine,
  stepTextLabel,
} from '@fendles/core/recipes/amounts/stepTextParts'
import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { radius, space } from '@fendles/design/tokens'
import type { TextStyleName } from '@fendles/design/type/typeScale'
import { useEffect, useState } from 'react'
import { StyleSheet, View } from 'react-native'

const BUBBLE_MS = 3000

type Props = { parts: readonly StepTextPart[]; type: TextStyleName; testID?: string }

/** Pressing a converted measure shows the original one. */
export function StepText({ parts, type, testID }: Props) {
  const [pressedMeasure, setPressedMeasure] = useState<{ from: string } | null>(null)
  useEffect(() => {
    if (pressedMeasure === null) return
    const hiding = setTimeout(setPressedMeasure, BUBBLE_MS, null)
    return () => clearTimeout(hiding)
  }, [pressedMeasure])
  const isConverted = parts.some(({ from }) => from !== null)
  return (
    <View style={pressedMeasure && styles.raised}>
      <AppText
        type={type}
        aria-label={isConverted ? stepTextLabel(parts) : undefined}
        testID={testID}
      >
        {parts.map(({ text, from }, index) =>
          from === null ? (
            text
          ) : (
            <ConvertedMeasure
              // biome-ignore lint/suspicious/noArrayIndexKey: the parts have no id.
              key={index}
              text={text}
              from={from}
              onPress={() => setPressedMeasure({ from })}
            />
          ),
        )}
      </AppText>
      {pressedMeasure && <MeasureBubble text={stepMeasureFromLine(pressedMeasure.from)} />}
    </View>
  )
}

type MeasureProps = { text: string; from: string; onPress(): void }

function ConvertedMeasure({ text, from, onPress }: MeasureProps) {
  const { tertiary } = useTheme().color
  return (
    <AppText
      onPress={onPress}
      suppressHighlighting
      aria-label={`${text} (${stepMeasureFromLine(from)})`}
      testID="step-measure"
      style={[styles.measure, { textDecorationColor: tertiary }]}
    >
      {text}
    </AppText>
  )
}

function MeasureBubble({ text }: { text: string }) {
  const { ink, ground } = useTheme().color
  return (
    <View style={[styles.bubble, { backgroundColor: ink }]} testID="step-measure-from">
      <AppText type="footnote" color={ground}>
        {text}
      </AppText>
    </View>
  )
}

const styles = StyleSheet.create({
  raised: { zIndex: 1 },
  measure: { textDecorationLine: 'underline', textDecorationStyle: 'dotted' },
  bubble: {
    position: 'absolute',
    // Opens below the text, because there may be no space above: in cooking mode, the text can be directly below the
    // header.
    top: '100%',
    left: 0,
    marginTop: space.s1,
    paddingHorizontal: space.s3,
    paddingVertical: space.s1,
    borderRadius: radius.md,
    pointerEvents: 'none',
  },
})
