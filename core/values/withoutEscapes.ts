/** A part of an address as it is read: "%20" is a space. Text with a broken escape stays as it is. */
export function withoutEscapes(text: string): string {
  try {
    return decodeURIComponent(text)
  } catch {
    return text
  }
}
