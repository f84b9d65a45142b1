/** A name as people gave it, without the signs that no file may have on one of their devices. */
export function nameForFile(name: string): string {
  // Androids find no file with square brackets in its name.
  return name
    .replace(/[/\\:*?"<>|]/g, ' ')
    .replaceAll('[', '(')
    .replaceAll(']', ')')
}
