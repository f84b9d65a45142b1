const MINUTE_MS = 60_000

export function lastSyncedLine(lastSyncedAt: number | null, now: number): string {
  if (lastSyncedAt === null) return 'Never synced on this device'
  return `Last synced ${syncedAgoPhrase(now - lastSyncedAt)}`
}

export function syncedAgoPhrase(elapsedMs: number): string {
  const seconds = Math.round(elapsedMs / 1000)
  if (seconds < 45) return 'just now'
  const minutes = Math.round(seconds / 60)
  if (minutes < 60) return `${Math.max(1, minutes)} min ago`
  const hours = Math.round(minutes / 60)
  if (hours < 24) return `${hours} hr ago`
  const days = Math.round(hours / 24)
  return days === 1 ? '1 day ago' : `${days} days ago`
}

/** The times at which `syncedAgoPhrase` may change, up to a week after the sync. */
export function syncedAgoUpdateTimes(lastSyncedAt: number): number[] {
  const nextMinutes = Array.from({ length: 60 }, (_, minute) => minute + 1.5)
  const nextHours = Array.from({ length: 7 * 24 }, (_, hour) => (hour + 1.5) * 60)
  const changes = [0.75, ...nextMinutes, ...nextHours]
  return changes.map((minutes) => lastSyncedAt + minutes * MINUTE_MS)
}
