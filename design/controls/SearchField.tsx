import { StyleSheet, View } from 'react-native'
import { SearchIcon } from '../glyphs/icons'
import type { DesignTheme } from '../theme/designTheme'
import { icon, radius, size, space } from '../tokens'
import { AppTextInput } from '../type/AppTextInput'
import { MAX_FONT_SIZE_MULTIPLIER, textStyle } from '../type/typeScale'

type Props = {
  theme: DesignTheme
  value: string
  onChangeText(text: string): void
  placeholder?: string
  label?: string
  testID?: string
}

export function SearchField({ theme, value, onChangeText, testID, ...words }: Props) {
  const { placeholder = 'Search', label = 'Search' } = words
  const { ink, tertiary, well } = theme.color
  return (
    <View style={[styles.field, { backgroundColor: well }]}>
      <SearchIcon color={tertiary} size={icon.row} />
      <AppTextInput
        value={value}
        onChangeText={onChangeText}
        placeholder={placeholder}
        placeholderTextColor={tertiary}
        aria-label={label}
        maxFontSizeMultiplier={MAX_FONT_SIZE_MULTIPLIER}
        testID={testID}
        style={[styles.input, { color: ink }]}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  field: {
    minHeight: size.search,
    flexDirection: 'row',
    alignItems: 'center',
    gap: space.s2,
    paddingHorizontal: space.s3,
    borderRadius: radius.md,
  },
  // Without a width of its own, a browser's input doesn't shrink.
  input: { ...textStyle('body'), flex: 1, minWidth: 0, padding: 0 },
})
