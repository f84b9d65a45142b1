import { noteWordsRead } from '@fendles/client/reads/notePage'
import { type RefObject, useEffect, useRef } from 'react'
import { useRead } from '../../base/library/useRead'
import type { NoteEditorHandle } from '../../parts/editor/NoteOnPage'
import { foundPlace } from './foundPlace'

type Opening = {
  /** What was looked for when the note was found. */
  query: string | undefined
  editor: RefObject<NoteEditorHandle | null>
  /** Its words can be seen. */
  isShown: boolean
}

/** Brings into sight, once, what a note was found for. */
export function useFoundWords(noteId: string, { query, editor, isShown }: Opening): void {
  const isDone = useRef(false)
  const { data } = useRead(query ? noteWordsRead(noteId) : null)
  const content = data[0]?.content
  useEffect(() => {
    if (!isShown || !query || content === undefined || isDone.current) return
    isDone.current = true
    const place = foundPlace(content, query)
    if (place) editor.current?.show(place)
  }, [isShown, query, content, editor])
}
