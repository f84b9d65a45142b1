const TEXTS = ['text/plain', 'text/markdown', 'text/csv', 'application/json']

/** How the words in a file of this type are read; null where nobody can. */
export function textReader(mime: string): 'text' | 'pdf' | 'picture' | null {
  if (TEXTS.includes(mime)) return 'text'
  if (mime === 'application/pdf') return 'pdf'
  return mime.startsWith('image/') && !/hei[cf]$/.test(mime) ? 'picture' : null
}
