import { AppText } from '@fendles/design'
import { cardSurface } from '@fendles/design/surfaces'
import { useTheme } from '@fendles/design/theme/useTheme'
import { CardPress } from './CardPress'
import { CARD_SHAPE } from './cardShape'
import { Excerpt } from './Excerpt'
import { MetaOrWork } from './MetaOrWork'
import type { NoteCardSample } from './noteCardSample'

/** The design “What you have now”: a plain card with the first words of the note. */
export function NowCard({ sample }: { sample: NoteCardSample }) {
  const theme = useTheme()
  return (
    <CardPress
      sample={sample}
      surface={(isPressed) => [CARD_SHAPE, cardSurface(theme, { isPressed })]}
    >
      <AppText type="name" numberOfLines={2}>
        {sample.title}
      </AppText>
      <Excerpt sample={sample} />
      <MetaOrWork sample={sample} />
    </CardPress>
  )
}
