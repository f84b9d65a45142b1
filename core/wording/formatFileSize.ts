/** "2.4 MB". Null if the size is unknown or 0. */
export function formatFileSize(bytes: number | null): string | null {
  if (bytes === null || !(bytes > 0)) return null
  if (bytes < 1000) return `${Math.round(bytes)} B`
  const kilobytes = Math.round(bytes / 1000)
  if (kilobytes < 1000) return `${kilobytes} KB`
  const megabytes = bytes / 1_000_000
  return megabytes < 1000
    ? `${megabytes.toFixed(1)} MB`
    : `${(bytes / 1_000_000_000).toFixed(1)} GB`
}
