import { previewLines, shownLines } from './previewLines'

/** An image counts as content, an empty checkbox or bullet doesn't. */
export function hasContent({ title, body }: { title: string; body: string }): boolean {
  // Links match too, but their text counts as content anyway.
  const mayHaveImage = body.includes('](')
  if (title.trim() !== '' || mayHaveImage) return true
  // `previewLines` reads only the beginning of the text, which is almost always enough.
  return previewLines(body).length > 0 || shownLines(body).length > 0
}
