/** "45 sec", "10 min", "1h 30m" */
export function timeWording(seconds: number): string {
  const whole = Math.round(seconds)
  if (whole < 60) return `${whole} sec`
  const [hours, minutes, rest] = [Math.floor(whole / 3600), Math.floor(whole / 60) % 60, whole % 60]
  if (hours === 0 && rest === 0) return `${minutes} min`
  const parts = [hours && `${hours}h`, minutes && `${minutes}m`, rest && `${rest}s`]
  return parts.filter(Boolean).join(' ')
}

/** "8–10 min", "45 min – 1h" */
export function timeRangeWording(seconds: number, upperSeconds: number | null): string {
  if (upperSeconds === null || upperSeconds <= seconds) return timeWording(seconds)
  const [from, to] = [timeWording(seconds), timeWording(upperSeconds)]
  const unit = / \w+$/.exec(to)?.[0] ?? ''
  const isOneUnit = unit !== '' && /^\d+ \w+$/.test(to) && from.endsWith(unit)
  return isOneUnit ? `${from.slice(0, -unit.length)}–${to}` : `${from} – ${to}`
}
