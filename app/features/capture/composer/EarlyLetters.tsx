import type { EarlyLettersProps } from './earlyLettersProps'

/**
 * In browsers, collects what people type before the editor has loaded. Phones don't need it, because their keyboard
 * opens later.
 */
export function EarlyLetters(_: EarlyLettersProps) {
  return null
}
