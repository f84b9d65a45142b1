import { useFontScale } from '@fendles/design/type/fontScale'
import { useLibraryFact } from '../../base/library/useLibraryFact'
import { parseReadingTextSize, readingTextScale } from './readingTextSize'

/** `textScale` includes the phone's own text size. It is null until the person's setting has been read. */
export function useReadingTextSize() {
  const { value, isLoading, setValue } = useLibraryFact('pref_reading_text_size')
  const fontScale = useFontScale()
  const textSize = parseReadingTextSize(value)
  const textScale = isLoading ? null : fontScale * readingTextScale(textSize)
  return { textSize, textScale, setTextSize: setValue }
}
