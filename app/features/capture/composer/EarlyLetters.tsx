import type { EarlyLettersProps } from './earlyLettersProps'

/** On phones the keyboard comes up only once the words can be written. */
export function EarlyLetters(_: EarlyLettersProps) {
  return null
}
