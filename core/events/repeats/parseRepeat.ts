import { isValidZoneName, wallToInstant } from '../../dates/zones'
import { readRule } from './readRule'
import type { RepeatReading, RepeatRule } from './repeatRule'
import { sortedDates } from './repeatText'
import { shortened, UnreadableRepeat } from './unreadableRepeat'
import { expandCompact, wallKey, wallKeyToWall } from './wallTime'

/** Enough for about a thousand excluded or added occurrences. */
export const REPEAT_TEXT_MAX_LENGTH = 20_000

/** Calendars write one rule for each event. Hundreds could keep the server busy for minutes. */
const MAX_RULES = 2

/**
 * Reads the RRULE, EXDATE and RDATE lines of a repeating event. If any part of them is invalid or not supported, the
 * whole text is unreadable.
 */
export function parseRepeat(text: string | null): RepeatReading {
  if (text === null || text.trim() === '') return { kind: 'none' }
  try {
    return readLines(text)
  } catch (error) {
    if (error instanceof UnreadableRepeat) {
      return { kind: 'unreadable', text, reason: error.message }
    }
    throw error
  }
}

function readLines(text: string): RepeatReading {
  if (text.length > REPEAT_TEXT_MAX_LENGTH) {
    throw new UnreadableRepeat('The repeat text is too long.')
  }
  const unfolded = text.replace(/\r?\n[ \t]/g, '')
  const rules: RepeatRule[] = []
  const exdates: string[] = []
  const rdates: string[] = []
  for (const line of unfolded.split('\n').map((line) => line.trim())) {
    if (line === '') continue
    const colon = line.indexOf(':')
    const [property = '', ...parameters] = line.slice(0, colon < 0 ? undefined : colon).split(';')
    const value = line.slice(colon + 1)
    const name = property.toUpperCase()
    if (colon < 0 || name.includes('=')) rules.push(readBareRule(line))
    else if (name === 'RRULE' && parameters.length === 0) rules.push(readRule(value))
    else if (name === 'EXDATE') exdates.push(...readDates(name, parameters, value))
    else if (name === 'RDATE') rdates.push(...readDates(name, parameters, value))
    else if (name === 'RRULE') {
      throw new UnreadableRepeat('RRULE has a parameter this engine does not read.')
    } else {
      throw new UnreadableRepeat(
        `The line "${shortened(line)}" is not an RRULE, EXDATE or RDATE line.`,
      )
    }
  }
  if (rules.length > MAX_RULES) throw new UnreadableRepeat('The repeat has too many rules.')
  if (rules.length + exdates.length + rdates.length === 0) return { kind: 'none' }
  return { kind: 'rules', rules, exdates: sortedDates(exdates), rdates: sortedDates(rdates) }
}

function readBareRule(line: string): RepeatRule {
  if (/^FREQ=/i.test(line)) return readRule(line)
  throw new UnreadableRepeat(`The line "${shortened(line)}" is not a repeat line.`)
}

function readDates(line: 'EXDATE' | 'RDATE', parameters: string[], value: string): string[] {
  const { type, zone } = readParameters(line, parameters)
  return value.split(',').map((item) => {
    const key = expandCompact(item.trim().toUpperCase())
    if (key === null) {
      throw new UnreadableRepeat(`${line} has a date "${shortened(item)}" that is not read.`)
    }
    const isDay = !key.includes('T')
    if (type === 'DATE' && !isDay) {
      throw new UnreadableRepeat(`${line} says DATE but has a time.`)
    }
    if (type === 'DATE-TIME' && isDay) {
      throw new UnreadableRepeat(`${line} says DATE-TIME but has only a day.`)
    }
    const wall = zone === null ? null : wallKeyToWall(key)
    return wall === null ? key : `${wallKey(wallToInstant(wall, zone))}Z`
  })
}

function readParameters(line: string, parameters: string[]) {
  let type: string | null = null
  let zone: string | null = null
  for (const parameter of parameters) {
    const equals = parameter.indexOf('=')
    if (equals < 0) throw new UnreadableRepeat(`${line} has a parameter that is not read.`)
    const name = parameter.slice(0, equals).toUpperCase()
    const value = parameter.slice(equals + 1)
    if (name === 'VALUE') type = value.toUpperCase()
    else if (name === 'TZID') zone = value.replace(/^"|"$/g, '')
    else {
      throw new UnreadableRepeat(`${line} has the parameter ${shortened(name)}, which is not read.`)
    }
  }
  if (type === 'PERIOD') throw new UnreadableRepeat('RDATE as a period is not read.')
  if (type !== null && type !== 'DATE' && type !== 'DATE-TIME') {
    throw new UnreadableRepeat(`${line} has a value type that is not read.`)
  }
  if (zone !== null && !isValidZoneName(zone)) {
    throw new UnreadableRepeat(`${line} names a time zone that is not known.`)
  }
  return { type, zone }
}
