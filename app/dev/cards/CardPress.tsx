import { SurfacePressable } from '@fendles/design/motion/SurfacePressable'
import type { ReactNode } from 'react'
import type { StyleProp, ViewStyle } from 'react-native'
import { openNote } from '../../base/frame/navigation/openNote'
import { type NoteCardSample, spokenNoteCard } from './noteCardSample'

type Props = {
  sample: NoteCardSample
  label?: string
  surface(isPressed: boolean): StyleProp<ViewStyle>
  children: ReactNode
}

export function CardPress({ sample, label = spokenNoteCard(sample), surface, children }: Props) {
  return (
    <SurfacePressable
      role="link"
      aria-label={label}
      onPress={() => openNote(sample.note.id)}
      surface={surface}
    >
      {children}
    </SurfacePressable>
  )
}
