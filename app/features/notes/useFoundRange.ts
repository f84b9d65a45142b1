import { noteTextRead } from '@fendles/client/reads/notes/notePage'
import type { NoteId } from '@fendles/core/ids/recordId'
import { type RefObject, useEffect, useRef } from 'react'
import { useRead } from '../../base/library/useRead'
import type { NoteEditorHandle } from '../../parts/editor/NoteOnPage'
import { foundRange } from './foundRange'

type Opening = {
  query: string | undefined
  editor: RefObject<NoteEditorHandle | null>
  /** The text is visible. */
  isShown: boolean
}

/** Scrolls once to the text that matches the search query. */
export function useFoundRange(noteId: NoteId, { query, editor, isShown }: Opening): void {
  const isDone = useRef(false)
  const { data } = useRead(query ? noteTextRead(noteId) : null)
  const [text] = data
  useEffect(() => {
    if (!isShown || !query || !text || isDone.current) return
    isDone.current = true
    const range = foundRange(text, query)
    if (range) editor.current?.show(range)
  }, [isShown, query, text, editor])
}
