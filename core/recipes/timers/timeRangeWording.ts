import { secondsWording } from '../../wording/durationWording'

/** "8–10 min", "45 min – 1h" */
export function timeRangeWording(seconds: number, upperSeconds: number | null): string {
  if (upperSeconds === null || upperSeconds <= seconds) return secondsWording(seconds)
  const [from, to] = [secondsWording(seconds), secondsWording(upperSeconds)]
  const unit = / \w+$/.exec(to)?.[0] ?? ''
  const isOneUnit = unit !== '' && /^\d+ \w+$/.test(to) && from.endsWith(unit)
  return isOneUnit ? `${from.slice(0, -unit.length)}–${to}` : `${from} – ${to}`
}
