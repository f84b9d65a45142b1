import { WRITER } from '@fendles/app/parts/editor/link/origins'
import { writeEdits } from '@fendles/app/parts/editor/link/writeEdits'
import { diffToEdits } from '@fendles/core/text-merge/diffToEdits'
import { type CSSProperties, useEffect, useEffectEvent, useRef } from 'react'
import type { EarlyLettersProps } from './earlyLettersProps'

/**
 * Has the focus until the editor page takes it. In a browser people write on their keyboards at
 * once, and right after signing in that page takes a moment to load.
 */
export function EarlyLetters({ text, onHandOver }: EarlyLettersProps) {
  const field = useRef<HTMLTextAreaElement>(null)
  /** The words that the letters follow. */
  const before = useRef<string | null>(null)

  useEffect(() => field.current?.focus({ preventScroll: true }), [])

  function write(): void {
    const body = text?.doc?.getText('body')
    const letters = field.current?.value ?? ''
    if (!body || (letters === '' && before.current === null)) return
    if (before.current === null) before.current = body.toString()
    writeEdits(body, diffToEdits(body.toString(), before.current + letters), WRITER)
  }
  const writeFirst = useEffectEvent(write)
  useEffect(() => {
    if (text) writeFirst()
  }, [text])

  function leave(): void {
    const isWindowLeft = document.activeElement === field.current
    if (!isWindowLeft && before.current !== null) onHandOver()
  }
  return (
    <textarea
      ref={field}
      aria-label="New note"
      tabIndex={-1}
      onInput={write}
      onBlur={leave}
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
