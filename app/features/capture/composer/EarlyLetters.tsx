import type { EarlyLettersProps } from './earlyLettersProps'

/** Not needed on phones, where the keyboard only opens once the editor is ready. */
export function EarlyLetters(_: EarlyLettersProps) {
  return null
}
