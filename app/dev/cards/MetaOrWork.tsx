import { SEPARATOR } from '@fendles/core/wording/typography'
import { AppText } from '@fendles/design'
import { useTheme } from '@fendles/design/theme/useTheme'
import { MAX_FONT_SIZE_MULTIPLIER } from '@fendles/design/type/typeScale'
import { families } from '@fendles/design/type/typography'
import { StyleSheet } from 'react-native'
import type { NoteCardSample } from './noteCardSample'

type Props = {
  sample: NoteCardSample
  /** Replaces the date and the fendle's name. */
  meta?: string
  /** The colour of the text that says the Librarian wasn't sure about the fendle. */
  guessColor?: string
}

/** The last line of a card: the note's date and fendle, or the progress of filing it. */
export function MetaOrWork({ sample, guessColor, ...props }: Props) {
  const { secondary, danger } = useTheme().color
  const { work, guessMark } = sample
  const meta = props.meta ?? sample.meta
  const line = { numberOfLines: 1, maxFontSizeMultiplier: MAX_FONT_SIZE_MULTIPLIER }
  if (work)
    return (
      <AppText {...line} color={work.hasFailed ? danger : secondary} style={styles.work}>
        {work.label}
      </AppText>
    )
  if (meta === '' && guessMark === null) return null
  return (
    <AppText {...line} color={secondary} style={styles.meta}>
      {meta}
      {meta !== '' && guessMark !== null && SEPARATOR}
      {guessMark !== null && <AppText color={guessColor}>{guessMark}</AppText>}
    </AppText>
  )
}

const styles = StyleSheet.create({
  meta: { fontFamily: families.sans, fontSize: 11, lineHeight: 15 },
  work: { fontFamily: families.sansSemiBold, fontSize: 11, lineHeight: 15 },
})
