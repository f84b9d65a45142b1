import { twoDigits } from '../values/twoDigits'
import { count } from './count'

/** "1:05", or "1:00:05" from an hour on. */
export function formatClock(seconds: number): string {
  const { hours, minutes, rest } = clockParts(seconds)
  const end = twoDigits(rest)
  return hours > 0 ? `${hours}:${twoDigits(minutes)}:${end}` : `${minutes}:${end}`
}

/** For screen readers, which would read "1:05" as a time of day. */
export function spokenMoment(seconds: number): string {
  const { hours, minutes, rest } = clockParts(seconds)
  const parts = [
    { n: hours, noun: 'hour' },
    { n: minutes, noun: 'minute' },
    { n: rest, noun: 'second' },
  ].filter(({ n }) => n > 0)
  return parts.map(({ n, noun }) => count(n, noun)).join(' ') || '0 seconds'
}

export function wholeSeconds(seconds: number): number {
  return Number.isFinite(seconds) && seconds > 0 ? Math.trunc(seconds) : 0
}

function clockParts(seconds: number) {
  const whole = wholeSeconds(seconds)
  return {
    hours: Math.floor(whole / 3600),
    minutes: Math.floor((whole % 3600) / 60),
    rest: whole % 60,
  }
}
