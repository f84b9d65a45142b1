export function saveDownload(file: Blob, name: string): void {
  const address = URL.createObjectURL(file)
  saveFrom(address, name)
  // Delayed, because the browser reads the file after the click.
  setTimeout(() => URL.revokeObjectURL(address), 60_000)
}

export function saveFrom(address: string, name: string): void {
  const link = document.createElement('a')
  link.href = address
  link.download = name
  link.click()
}
