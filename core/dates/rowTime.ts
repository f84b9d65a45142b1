const TIME_WITH_OFFSET = /^(\d{4}-\d{2}-\d{2}T\d{2}:\d{2}:\d{2})(?:\.(\d+))?(Z|[+-]\d{2}:?\d{2})$/
const STORED_OR_SHORTER = /^(\d{4}-\d{2}-\d{2}T\d{2}:\d{2}:\d{2})(?:\.(\d{1,6}))?Z$/

/** Writes a date in the format of stored times, with six fraction digits and "Z". These texts sort by time. */
export function isoNow(date = new Date()): string {
  return date.toISOString().replace('Z', '000Z')
}

/** Converts a time to the stored format. Other text is returned unchanged. */
export function sixDigitTime(text: string): string {
  const match = TIME_WITH_OFFSET.exec(text)
  if (!match) return text
  const [, clock, fraction, zone] = match
  if (zone === 'Z') return `${clock}.${sixDigits(fraction)}Z`
  const time = new Date(text)
  return Number.isNaN(time.getTime()) ? text : isoNow(time)
}

/** Converts a time to the stored format, so that stored times can be compared with it. */
export function timeBound(value: Date | string): string {
  const match = typeof value === 'string' ? STORED_OR_SHORTER.exec(value) : null
  if (match) return `${match[1]}.${sixDigits(match[2])}Z`
  const time = new Date(value)
  if (Number.isNaN(time.getTime())) throw new Error(`"${value}" is not a time.`)
  return isoNow(time)
}

/** `time`, or one millisecond after `previous` if `time` isn't later. */
export function laterRowTime(time: string, previous: string | null | undefined): string {
  const earlier = previous ? Date.parse(previous) : 0
  return Date.parse(time) <= earlier ? isoNow(new Date(earlier + 1)) : time
}

function sixDigits(fraction = ''): string {
  return fraction.slice(0, 6).padEnd(6, '0')
}
