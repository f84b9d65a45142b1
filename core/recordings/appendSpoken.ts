export function appendSpoken(text: string, spoken: string): string {
  if (spoken === '') return text
  const before = text.trimEnd()
  return before === '' ? spoken : `${before}\n\n${spoken}`
}
