import { createPressOnce } from '@fendles/design/motion/createPressOnce'
import { createContext, useContext, useEffect, useEffectEvent, useId, useState } from 'react'
import type { NotePageSections, SectionPlacing } from './NotePageSections'

const SectionsContext = createContext<NotePageSections | null>(null)

export const NotePageSectionsProvider = SectionsContext.Provider

/** Shows a section above or below the note's text while the component is mounted. Null shows nothing. */
export function useNotePageSection(placing: SectionPlacing | null): void {
  const sections = useContext(SectionsContext)
  if (!sections) throw new Error('useNotePageSection needs a <NotePageSectionsProvider>.')
  const id = useId()
  const [once] = useState(createPressOnce)
  const onPress = useEffectEvent((key: string) => placing?.onPress(key))
  useEffect(() => {
    if (placing) sections.put(id, { ...placing, onPress: (key) => once(() => onPress(key)) })
    else sections.remove(id)
  })
  useEffect(() => () => sections.remove(id), [sections, id])
}
