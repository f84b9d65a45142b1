import { StyleSheet, View } from 'react-native'
import { SearchIcon } from '../glyphs/icons'
import { useTheme } from '../theme/useTheme'
import { icon, radius, size, space } from '../tokens'
import { AppTextInput } from '../type/AppTextInput'
import { MAX_FONT_SIZE_MULTIPLIER, textStyle } from '../type/typeScale'

type Props = {
  value: string
  onChangeText(text: string): void
  placeholder?: string
  label?: string
  testID?: string
}

export function SearchField({ value, onChangeText, testID, ...words }: Props) {
  const { placeholder = 'Search', label = 'Search' } = words
  const { ink, secondary, well } = useTheme().color
  return (
    <View style={[styles.field, { backgroundColor: well }]}>
      <View style={styles.glyph}>
        <SearchIcon color={secondary} size={icon.row} />
      </View>
      <AppTextInput
        value={value}
        onChangeText={onChangeText}
        placeholder={placeholder}
        placeholderTextColor={secondary}
        aria-label={label}
        maxFontSizeMultiplier={MAX_FONT_SIZE_MULTIPLIER}
        testID={testID}
        style={[styles.input, { color: ink }]}
      />
    </View>
  )
}

const styles = StyleSheet.create({
  field: { justifyContent: 'center', borderRadius: radius.md },
  glyph: { position: 'absolute', left: space.s3, pointerEvents: 'none' },
  // It fills the field, so that a tap beside the text counts too.
  input: {
    ...textStyle('body'),
    minHeight: size.search,
    paddingVertical: space.s2,
    paddingLeft: space.s3 + icon.row + space.s2,
    paddingRight: space.s3,
  },
})
