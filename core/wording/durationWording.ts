/** A length in minutes: "45 min", "1h 30m". Null if it is missing or 0. */
export function durationWording(minutes: number | null | undefined): string | null {
  const whole = Math.round(minutes ?? 0)
  return Number.isFinite(whole) && whole > 0 ? secondsWording(whole * 60) : null
}

/** A length in seconds: "45 sec", "10 min", "1m 30s". */
export function secondsWording(seconds: number): string {
  const whole = Math.round(seconds)
  if (whole < 60) return `${whole} sec`
  const [hours, minutes, rest] = [Math.floor(whole / 3600), Math.floor(whole / 60) % 60, whole % 60]
  if (hours === 0 && rest === 0) return `${minutes} min`
  const parts = [hours && `${hours}h`, minutes && `${minutes}m`, rest && `${rest}s`]
  return parts.filter(Boolean).join(' ')
}
