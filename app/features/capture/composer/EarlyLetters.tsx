import type { EarlyLettersProps } from './earlyLettersProps'

/**
 * Does nothing on phones, because the keyboard only opens once the editor has loaded. In browsers,
 * `EarlyLetters.web.tsx` collects what people type while the editor is loading.
 */
export function EarlyLetters(_: EarlyLettersProps) {
  return null
}
