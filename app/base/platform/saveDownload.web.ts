/** Puts a file among the person's downloads. */
export function saveDownload(file: Blob, name: string): void {
  const address = URL.createObjectURL(file)
  saveFrom(address, name)
  // The browser reads it only after the click.
  setTimeout(() => URL.revokeObjectURL(address), 60_000)
}

/** The same for one that has an address already. */
export function saveFrom(address: string, name: string): void {
  const link = document.createElement('a')
  link.href = address
  link.download = name
  link.click()
}
