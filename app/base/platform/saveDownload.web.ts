/** Puts a file among the person's downloads. */
export function saveDownload(file: Blob, name: string): void {
  const link = document.createElement('a')
  link.href = URL.createObjectURL(file)
  link.download = name
  link.click()
  // The browser reads it only after the click.
  setTimeout(() => URL.revokeObjectURL(link.href), 60_000)
}
