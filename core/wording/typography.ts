// The look-behinds keep long runs of signs from being tried from each of them.

/** A status line has no full stop at its end. */
export function asLine(text: string): string {
  return asSentence(text).replace(/(?<!\.)\.+$/, '')
}

/** One way of writing for every text that the app puts together from parts. */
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

/** Parts a line from what still holds. */
export const SEPARATOR = ' · '
