/** At most this many characters, and never half an emoji: it couldn't be stored as UTF-8. */
export function cutText(text: string, length: number): string {
  return text.slice(0, length).replace(/[\uD800-\uDBFF]$/, '')
}
