/** Removes the words that say when: "Pay rent on 1 June" becomes "Pay rent". */
export function withoutPhrase(
  text: string,
  { start, end }: { start: number; end: number },
): string {
  const before = text
    .slice(0, start)
    .replace(/(?:\b(?:by|before|until|due|every|from|on|at|this)\s+)+$/i, '')
  // "Tomorrow's meeting" becomes "meeting".
  const after = text.slice(end).replace(/^['’]s\b/i, '')
  // Without its time, "Dentist, 3pm, bring card" has two separators in a row, and a table's row begins with a "|".
  return `${before} ${after}`
    .replace(/\(\s*\)/g, ' ')
    .replace(/\s+/g, ' ')
    .replace(/[,;:–—-] (?=[,.;:!?])/g, '')
    .replace(/ (?=[,.;:!?])/g, '')
    .replace(/^[\s,;:|–—-]+|[\s,;:|–—-]+$/g, '')
}
