import { createHash } from 'node:crypto'

/** The same for notes with the same title and words, however many spaces stand around them. */
export function textKey({ title, content }: { title: string | null; content: string }): string {
  const hash = createHash('sha256').update(title?.trim() ?? '')
  return hash.update('\0').update(content.trim()).digest('base64url')
}
