import { darken, PRESS_DARKEN } from '@fendles/design/colour/colourText'
import { tintedSurface } from '@fendles/design/surfaces'
import type { Theme } from '@fendles/design/theme/theme'
import { InheritedTheme, useTheme } from '@fendles/design/theme/useTheme'
import { useMoment } from '../../base/dates/useMoment'
import { NoteBlock } from '../../features/fendles/page/NoteBlock'
import type { NoteCardSample } from './noteCardSample'

/** The card used on a fendle's page, in the colour of the note's fendle. */
export function ColourBlockCard({ sample: { note, pigment } }: { sample: NoteCardSample }) {
  const theme = useTheme()
  const { now, zone } = useMoment()
  const metaContext = { sortedBy: 'created', now, zone }
  return (
    <InheritedTheme theme={pigment ? withCards(theme, tintedSurface(theme, pigment)) : theme}>
      <NoteBlock note={note} metaContext={metaContext} />
    </InheritedTheme>
  )
}

function withCards(theme: Theme, { backgroundColor }: { backgroundColor: string }): Theme {
  const pressed = darken(backgroundColor, PRESS_DARKEN)
  return { ...theme, card: { ...theme.card, backgroundColor, pressed } }
}
