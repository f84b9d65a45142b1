import type { ComponentType } from 'react'
import type { BlockStyle } from './blockStyle'
import { ColourBlockCard } from './ColourBlockCard'
import { NoteBlockCard } from './NoteBlockCard'
import { NowCard } from './NowCard'
import type { NoteCardSample } from './noteCardSample'
import { QuietRow } from './QuietRow'
import { SubjectCard } from './SubjectCard'
import { TintedPaperCard } from './TintedPaperCard'

export type VariantId = 'block' | 'now' | 'colour-block' | 'tinted-paper' | 'subject' | 'quiet'

type NoteCardVariant = {
  id: VariantId
  name: string
  Card: ComponentType<{ sample: NoteCardSample; blockStyle: BlockStyle }>
}

export const NOTE_CARD_VARIANTS: NoteCardVariant[] = [
  { id: 'block', name: 'Block', Card: NoteBlockCard },
  { id: 'now', name: 'What you have now', Card: NowCard },
  { id: 'colour-block', name: 'Colour block and marks', Card: ColourBlockCard },
  { id: 'tinted-paper', name: 'Coloured paper', Card: TintedPaperCard },
  { id: 'subject', name: 'Subject', Card: SubjectCard },
  { id: 'quiet', name: 'Quiet', Card: QuietRow },
]
