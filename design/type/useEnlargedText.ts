import type { TextProps, TextStyle } from 'react-native'

export type Scaling = Pick<TextProps, 'maxFontSizeMultiplier' | 'allowFontScaling'>

/** Phones enlarge text themselves. Browsers use the .web version of this file. */
export function useEnlargedText(_style: TextProps['style'], _scaling: Scaling): TextStyle | null {
  return null
}
