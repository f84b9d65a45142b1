import { useFontScale } from '@fendles/design/type/fontScale'
import { PREF_KEYS } from '../../base/preferences/preferences'
import { useStringPref } from '../../base/preferences/useStringPref'
import { parseReadingTextSize, readingTextScale } from './readingTextSize'

export function useReadingTextSize() {
  const { value, isLoading, setValue } = useStringPref(PREF_KEYS.readingTextSize)
  const fontScale = useFontScale()
  const textSize = parseReadingTextSize(value)
  const textScale = isLoading ? null : fontScale * readingTextScale(textSize)
  return { textSize, textScale, setTextSize: setValue }
}
