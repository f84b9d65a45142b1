import { WRITER } from '@fendles/app/parts/editor/link/origins'
import { editText } from '@fendles/core/note-document/editText'
import { commonPrefix } from '@fendles/core/text-merge/diff/commonEnds'
import { diffToEdits } from '@fendles/core/text-merge/diffToEdits'
import { type CSSProperties, useEffect, useEffectEvent, useRef } from 'react'
import type { EarlyLettersProps } from './earlyLettersProps'

/**
 * Has the focus until the editor page takes it. In a browser people write on their keyboards at
 * once, and right after signing in that page takes a moment to load.
 */
export function EarlyLetters({ text, editor }: EarlyLettersProps) {
  const field = useRef<HTMLTextAreaElement>(null)
  /** The words that the letters follow. */
  const before = useRef<string | null>(null)
  /** Those that the draft has. */
  const written = useRef('')

  useEffect(() => field.current?.focus({ preventScroll: true }), [])

  function write(): void {
    const body = text?.doc?.getText('body')
    const letters = field.current?.value ?? ''
    // Once the page has the words, it may have the focus too: it alone can tell what comes first.
    if (!body || letters === written.current || editor.current?.isDrawn()) return
    if (before.current === null) before.current = body.toString()
    editText(body, diffToEdits(body.toString(), before.current + letters), WRITER)
    written.current = letters
  }
  const writeFirst = useEffectEvent(write)
  useEffect(() => {
    if (text) writeFirst()
    else if (field.current) {
      // Also for the draft of a library that comes back while one writes.
      field.current.value = ''
      field.current.focus({ preventScroll: true })
      before.current = null
      written.current = ''
    }
  }, [text])

  function handOver(): void {
    const letters = field.current?.value ?? ''
    const isWindowLeft = document.activeElement === field.current
    // Until the page has the words, `write` puts these into the draft.
    if (isWindowLeft || letters === written.current || !editor.current?.isDrawn()) return
    const kept = commonPrefix(written.current, letters)
    const removed = written.current.length - kept
    editor.current.typeBefore({ removed, text: letters.slice(kept) })
    written.current = letters
  }
  return (
    <textarea
      ref={field}
      aria-label="New note"
      tabIndex={-1}
      onInput={write}
      onBlur={handOver}
      style={UNSEEN}
    />
  )
}

const UNSEEN: CSSProperties = {
  position: 'absolute',
  width: 1,
  height: 1,
  padding: 0,
  border: 0,
  opacity: 0,
  resize: 'none',
  // Else phones zoom in on it.
  fontSize: 16,
}
