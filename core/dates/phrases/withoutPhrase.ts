/** What a text says besides the words that say when: "Pay rent" of "Pay rent on 1 June". */
export function withoutPhrase(
  text: string,
  { start, end }: { start: number; end: number },
): string {
  const before = text.slice(0, start).replace(/(?:\b(?:by|before|due|from|on|at|this)\s+)+$/i, '')
  return `${before} ${text.slice(end)}`
    .replace(/\s+/g, ' ')
    .replace(/ (?=[,.;:!?])/g, '')
    .replace(/^[\s,;:–—-]+|[\s,;:–—-]+$/g, '')
}
