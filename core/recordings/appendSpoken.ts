/** The note's words with the spoken ones as a paragraph of their own at the end. */
export function appendSpoken(text: string, spoken: string): string {
  if (spoken === '') return text
  const before = text.trimEnd()
  return before === '' ? spoken : `${before}\n\n${spoken}`
}
