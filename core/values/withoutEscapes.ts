/** Decodes a part of a URL for display: "%20" becomes a space. Text with an invalid escape is returned unchanged. */
export function withoutEscapes(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}
