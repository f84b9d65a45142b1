import { AppText } from '@fendles/design'
import { darken, withAlpha } from '@fendles/design/colour/colourText'
import type { FendlePigment } from '@fendles/design/colour/fendleColour'
import type { Theme } from '@fendles/design/theme/theme'
import { InheritedTheme, useTheme } from '@fendles/design/theme/useTheme'
import { families } from '@fendles/design/type/typography'
import { StyleSheet } from 'react-native'
import { CardPress } from './CardPress'
import { CARD_SHAPE } from './cardShape'
import { Excerpt } from './Excerpt'
import { MetaOrWork } from './MetaOrWork'
import type { NoteCardSample } from './noteCardSample'
import { noteCardTint } from './noteCardTint'
import { pigmentPaint } from './pigmentPaint'

/** The design “Coloured paper”: a card on a light tint of the fendle's colour. */
export function TintedPaperCard({ sample }: { sample: NoteCardSample }) {
  const { ink, theme, paper } = tintedPaper(useTheme(), sample.pigment)
  return (
    <InheritedTheme theme={theme}>
      <CardPress
        sample={sample}
        surface={(isPressed) => [CARD_SHAPE, styles.edge, paper, isPressed && styles.pressed]}
      >
        <AppText type="name" color={ink} numberOfLines={2} style={styles.title}>
          {sample.title}
        </AppText>
        <Excerpt sample={sample} />
        <MetaOrWork sample={sample} guessColor={ink} />
      </CardPress>
    </InheritedTheme>
  )
}

const EDGE_ALPHA = 0.22
/** How much darker the text is than in the palette, which is made for lighter backgrounds. */
const DARKER = 0.2

function tintedPaper(theme: Theme, pigment: FendlePigment | null) {
  const { color } = theme
  const { ink, ground } = pigmentPaint(theme, pigment)
  if (pigment === null) {
    const paper = { backgroundColor: ground, borderColor: color.hairline }
    return { ink: color.ink, theme, paper }
  }
  const borderColor = withAlpha(ink, EDGE_ALPHA)
  // In dark mode, a light card would be the brightest thing on the screen.
  if (theme.mode === 'dark') return { ink, theme, paper: { backgroundColor: ground, borderColor } }
  const secondary = darken(color.secondary, DARKER)
  const danger = darken(color.danger, DARKER)
  return {
    ink: darken(ink, DARKER),
    theme: { ...theme, color: { ...color, secondary, danger } },
    paper: { backgroundColor: noteCardTint(ink) ?? ground, borderColor },
  }
}

const styles = StyleSheet.create({
  edge: { borderWidth: 1 },
  pressed: { opacity: 0.9 },
  title: { fontFamily: families.chivoExtraBold },
})
