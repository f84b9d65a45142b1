/** How a line is to be written; what isn't set is off. */
export type WriteContext = {
  /** A table cell. */
  table?: boolean
  /** The label of a link. */
  inLink?: boolean
  /** Keeps a code span's closing backslash away from its fence. */
  padBackslash?: boolean
  /** Writes bare addresses as bracketed links. */
  plainLinks?: boolean
  /** Escapes every run of "+" or "=" in text. */
  escapeMarkRuns?: boolean
  /** Escapes signs in text that touch those of an underline or highlight. */
  keepMarksApart?: boolean
  /** Underline and highlight stand in the text as words. */
  marksAsWords?: boolean
  /** The line was just read, so its text is compared with the source and nothing is checked here. */
  trusted?: boolean
  /** Gives up on a line that would read as anything else. */
  exact?: boolean
}

const KEY_LETTERS: readonly [keyof WriteContext, string][] = [
  ['table', 't'],
  ['inLink', 'l'],
  ['padBackslash', 'p'],
  ['plainLinks', 'k'],
  ['escapeMarkRuns', 'm'],
  ['keepMarksApart', 'a'],
  ['marksAsWords', 'w'],
]

export function contextKey(context: WriteContext): string {
  return KEY_LETTERS.map(([name, letter]) => (context[name] ? letter : '-')).join('')
}
