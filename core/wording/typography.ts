// Without `(?<!…)`, these patterns would take quadratic time on long runs such as "!!!!".

/** Removes the full stop at the end, for texts such as status lines. */
export function asLine(text: string): string {
  return asSentence(text).replace(/(?<!\.)\.+$/, '')
}

/** Normalizes the punctuation of sentences that the app puts together from parts. */
export function asSentence(text: string): string {
  return text
    .replaceAll("'", '’')
    .replace(/…|\.{3,}/g, '')
    .replaceAll('—', '-')
    .replace(/\s+/g, ' ')
    .trim()
}

export function asQuestion(text: string): string {
  return `${asSentence(text).replace(/(?<![.!?])[.!?]+$/, '')}?`
}

export const SEPARATOR = ' · '
