import { count } from '../wording/count'

/** A moment of a recording for a screen reader, which would read "1:05" as a time of day. */
export function spokenMoment(seconds: number): string {
  const whole = Number.isFinite(seconds) ? Math.max(0, Math.floor(seconds)) : 0
  const parts = [
    { n: Math.floor(whole / 3600), noun: 'hour' },
    { n: Math.floor((whole % 3600) / 60), noun: 'minute' },
    { n: whole % 60, noun: 'second' },
  ].filter(({ n }) => n > 0)
  return parts.map(({ n, noun }) => count(n, noun)).join(' ') || '0 seconds'
}
