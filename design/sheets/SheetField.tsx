import { StyleSheet, type TextInputProps, View } from 'react-native'
import { useTheme } from '../theme/useTheme'
import { layout, radius, space } from '../tokens'
import { AppTextInput } from '../type/AppTextInput'
import { SectionLabel } from '../type/SectionLabel'
import { MAX_FONT_SIZE_MULTIPLIER, textStyle } from '../type/typeScale'

type Props = Omit<TextInputProps, 'style'> & { label: string }

export function SheetField({ label, multiline, ...input }: Props) {
  const { ink, tertiary, well, hairlineOnCard } = useTheme().color
  return (
    <View style={styles.field}>
      <SectionLabel label={label} allowWrap />
      <View style={[styles.plate, { backgroundColor: well, borderColor: hairlineOnCard }]}>
        <AppTextInput
          {...input}
          multiline={multiline}
          placeholderTextColor={tertiary}
          aria-label={label}
          maxFontSizeMultiplier={MAX_FONT_SIZE_MULTIPLIER}
          style={[styles.input, multiline && styles.lines, { color: ink }]}
        />
      </View>
    </View>
  )
}

const styles = StyleSheet.create({
  // Keeps the next field's label closer to its own field.
  field: { paddingBottom: space.s2 },
  plate: { marginHorizontal: layout.gutter, borderWidth: 1, borderRadius: radius.md },
  input: { ...textStyle('callout'), minHeight: 44, padding: space.s3 },
  lines: { minHeight: 76, textAlignVertical: 'top' },
})
