import { asLine } from './typography'

const IRREGULAR_PLURALS: Record<string, string> = {
  family: 'families',
  checkbox: 'checkboxes',
  'email address': 'email addresses',
}

/** "1 note", "1,234 notes". */
export function count(n: number, noun: string): string {
  const nouns = n === 1 ? noun : (IRREGULAR_PLURALS[noun] ?? `${noun}s`)
  return asLine(`${numberWording(n)} ${nouns}`)
}

/** An integer with thousands separators. */
export function numberWording(n: number): string {
  const whole = Number.isFinite(n) ? Math.trunc(n) : 0
  const digits = String(Math.abs(whole)).replace(/\B(?=(\d{3})+$)/g, ',')
  return whole < 0 ? `-${digits}` : digits
}
