/** "45 min", "1h 30m" */
export function durationWording(minutes: number | null | undefined): string | null {
  const whole = Math.round(minutes ?? 0)
  if (!Number.isFinite(whole) || whole <= 0) return null
  if (whole < 60) return `${whole} min`
  const rest = whole % 60
  return `${Math.floor(whole / 60)}h${rest === 0 ? '' : ` ${rest}m`}`
}
