import { WRITER } from '@fendles/app/parts/editor/link/origins'
import type { PastedText } from '@fendles/core/editor-messages/phoneMessages'
import { editText } from '@fendles/core/note-document/editText'
import { commonPrefix } from '@fendles/core/text-merge/diff/commonEnds'
import { diffToEdits } from '@fendles/core/text-merge/diffToEdits'
import { type CSSProperties, useEffect, useEffectEvent, useRef, useState } from 'react'
import type { EarlyLettersProps } from './earlyLettersProps'

/**
 * An invisible text field that has the focus until the editor page takes it. In browsers, people start typing
 * immediately, but right after signing in the editor page takes a moment to load.
 */
export function EarlyLetters({ text, editor }: EarlyLettersProps) {
  const field = useRef<HTMLTextAreaElement>(null)
  const [hasFocus, setFocus] = useState(true)
  /** The text of the draft before the first letter was typed here. */
  const before = useRef<string | null>(null)
  /** The letters from this field that are already in the draft or the editor page. */
  const transferred = useRef('')
  /** This field only keeps the plain text of what is pasted, so the editor page adds the formatting later. */
  const pasted = useRef<PastedText>(null)

  useEffect(() => field.current?.focus({ preventScroll: true }), [])

  function write(): void {
    const body = text?.doc?.getText('body')
    const letters = field.current?.value ?? ''
    // Once the editor page shows the text, people may already be typing there, so only the page can put these letters
    // in the right order (see `handOver`).
    if (!body || letters === transferred.current || editor.current?.isDrawn()) return
    if (before.current === null) before.current = body.toString()
    editText(body, diffToEdits(body.toString(), before.current + letters), WRITER)
    transferred.current = letters
  }
  const writeFirst = useEffectEvent(write)
  useEffect(() => {
    if (text) writeFirst()
    else if (field.current) {
      // If the library was closed while somebody was typing, clear the field. Its letters belong to the old draft and
      // would otherwise be added to the next one.
      field.current.value = ''
      field.current.focus({ preventScroll: true })
      before.current = null
      transferred.current = ''
    }
  }, [text])

  function handOver(): void {
    const letters = field.current?.value ?? ''
    const hasWindowLostFocus = document.activeElement === field.current
    setFocus(hasWindowLostFocus)
    if (hasWindowLostFocus) return
    // Before the editor page shows the text, `write` puts the letters into the draft itself.
    if (letters !== transferred.current && editor.current?.isDrawn()) {
      const common = commonPrefix(transferred.current, letters)
      const removed = transferred.current.length - common
      editor.current.typeBefore({ removed, text: letters.slice(common) })
      transferred.current = letters
    }
    if (pasted.current) editor.current?.formatPasted(pasted.current)
    pasted.current = null
  }
  return (
    <textarea
      ref={field}
      aria-label="New note"
      // Once the editor has the focus, text written here with a screen reader wouldn't be visible.
      aria-hidden={!hasFocus}
      tabIndex={-1}
      onFocus={() => setFocus(true)}
      // In a list, people press Tab to indent. Without this, everything typed afterwards would be lost.
      onKeyDown={(event) => {
        if (event.key === 'Tab' && event.currentTarget.value !== '') event.preventDefault()
      }}
      onPaste={({ clipboardData }) => {
        const html = clipboardData.getData('text/html')
        const text = clipboardData.getData('text/plain')
        if (html && text) pasted.current = { html, text }
      }}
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
  // With a smaller font size, phones zoom in on the field.
  fontSize: 16,
}
