const TEXTS = ['text/plain', 'text/markdown', 'text/csv', 'application/json']

/** How to extract text from a file of this type. Null if that isn't possible. */
export function textReader(mime: string): 'text' | 'pdf' | 'picture' | null {
  if (TEXTS.includes(mime)) return 'text'
  if (mime === 'application/pdf') return 'pdf'
  return mime.startsWith('image/') ? 'picture' : null
}
