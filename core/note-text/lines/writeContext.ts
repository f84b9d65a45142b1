export type WriteContext = {
  /** The line is a table cell. */
  table?: boolean
  inLink?: boolean
  /** Adds a space between a backslash at the end of a code span and its closing backticks. */
  padBackslash?: boolean
  /** Writes bare addresses as "[…](…)" links. */
  plainLinks?: boolean
  /** Escapes all runs of "+" and "=" in text. */
  escapeMarkRuns?: boolean
  /** Escapes characters that would be read as part of a "++" or "==" marker next to them. */
  keepMarksApart?: boolean
  /** The line's marks were already replaced with plain characters (`demoteMarks`), which must not be escaped. */
  marksAsWords?: boolean
  /** Doesn't parse the written line to check it: the caller compares it with the original text. */
  trusted?: boolean
  /** Throws an error if the written line wouldn't parse back to the same content. */
  exact?: boolean
}

/** `trusted` and `exact` are missing: trusted lines aren't cached, and `exact` doesn't change how a line is written. */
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
