import { isoInstant } from '../dates/isoInstant'
import { WEEKDAY_NAMES } from '../dates/phrases/datePatterns'
import { wallToInstant } from '../dates/zones'
import { parsedJson } from '../values/parsedJson'
import { isRecord } from '../values/recordOf'

/** The properties (front matter) that other editors write at the top of a note. */
type NoteProperties = {
  title: string | null
  /** As written, to be parsed by `timeOf`. */
  createdAt: string | null
  changedAt: string | null
  others: string[]
  body: string
}

/** Some blogs write "+++" and `tags = ["sea"]` instead of "---" and "tags: [sea]". */
const DELIMITERS = ['---', '+++']
const ASSIGNMENT = /^[ \t]*([\w-]+)[ \t]*=[ \t]*/
/** The name of a group of properties, such as "[taxonomies]" and "[[resources]]". */
const GROUP = /^[ \t]*\[{1,2}[\w.-]+\]{1,2}[ \t]*$/
const MAX_PROPERTIES_LENGTH = 20_000
const PROPERTY = /^([\p{L}\p{N}\p{So}_][\p{L}\p{M}\p{N}\p{So}_ ?()./&-]{0,60}):(?:[ \t]+(.*)|)$/u
/** Some editors quote names that contain a colon: `"Sources:": …`. */
const QUOTED_NAME = /^"([^"]+?):?"(?=:)/
const CONTINUATION = /^(?:[ \t]+\S|-[ \t])/
/** Milliseconds since 1970. */
const TIMESTAMP = /^\d{13}$/
const TIME =
  /^(\d{4}[-/]\d\d[-/]\d\d)(?:(?:T|,? )(\d\d?:\d\d(?::\d\d(?:\.\d+)?)?) ?(Z|[+-]\d\d:?\d\d)?)?$/
/** In many languages, days are written as "9.10.2021". */
const DOTTED_DAY = /^(\d\d?)\.(\d\d?)\.(\d{4})/
/** Such as "Friday May 12 2023 5:07 pm" and "9 Oct 2021". */
const ENGLISH_TIME =
  /^(?:[a-z]{3,9} )?(?:[a-z]{3,9} \d\d?|\d\d? [a-z]{3,9}) \d{4}(?: \d\d?:[\d:]+(?: ?[ap]m)?)?$/i
/**
 * What `Date.parse` doesn't understand in "Friday, May 12th 2023 at 5:07 pm", "[[Aug 4th, 2021]]" and "9:00 AM (GMT+2)".
 * Without its time zone, a time is wrong by some hours, but the date of the file can be wrong by years.
 */
const AROUND_TIME = /(?<=\d)(?:st|nd|rd|th)\b| at(?= \d)|[[\],]| \([A-Z]{3,4}[+\d:-]*\)$/g
/** A weekday behind the date, as in "October 9th, 2021, Saturday" and "2021-10-09 Sat 14:30". */
const WEEKDAY_AFTER_DATE = new RegExp(`(?<=\\d),? \\(?${WEEKDAY_NAMES}\\b\\)?`, 'i')
const CREATION_LABEL = /^(?:created(?: at| time)?|creation date|date created)$/
const CHANGE_LABEL = /^last edited(?: time)?$/
const CREATED_NAMES = [
  'created',
  'created at',
  'created time',
  'creation date',
  'date created',
  'date',
  'published',
  'published at',
]
const CHANGED_NAMES = [
  'updated',
  'modified',
  'changed',
  'updated at',
  'last updated',
  'last updated at',
  'last modified',
  'last edited',
  'last edited time',
  'lastmod',
  'date modified',
]

/** Some editors add a note's id and where it was written, which nobody typed or wants to read at the end of the text. */
const GENERATED = /^(?:(?:latitude|longitude|altitude):|(?:uu)?id: (?:[a-z\d]{16,}|[a-f\d-]{36})$)/i

/**
 * Reads the properties between two lines of "---" or "+++". Null if there are none, or if the lines between are ordinary
 * text.
 */
export function readNoteProperties(text: string): NoteProperties | null {
  const start = text.slice(0, MAX_PROPERTIES_LENGTH)
  const delimiter = DELIMITERS.find((one) => start.startsWith(`${one}\n`))
  const end = delimiter ? `${start}\n`.indexOf(`\n${delimiter}\n`, 3) : -1
  if (!delimiter || end < 0) return null
  const written = start.slice(delimiter.length + 1, end)
  const lines = delimiter === '+++' ? assignedLines(written) : propertyLines(written)
  const properties: { name: string; values: string[] }[] = []
  const remarks: string[] = []
  for (const line of lines) {
    const [, name, value = ''] = PROPERTY.exec(line.replace(QUOTED_NAME, '$1')) ?? []
    const last = properties.at(-1)
    if (name) properties.push({ name, values: valuesIn(value) })
    else if (line.startsWith('#')) remarks.push(line.replace(/^#+[ \t]*/, ''))
    else if (last && CONTINUATION.test(line)) last.values.push(...valuesIn(line))
    // Some editors write "{}" if a note has no properties.
    else if (!/^(?:\{\})?$/.test(line.trim())) return null
  }
  if (properties.length === 0 && remarks.length > 0) return null
  const take = (names: readonly string[], isUsable: (value: string) => boolean) => {
    for (const wanted of names) {
      const at = properties.findIndex(
        ({ name, values }) => keyOf(name) === wanted && isUsable(inOneLine(values)),
      )
      const [found] = at < 0 ? [] : properties.splice(at, 1)
      if (found) return inOneLine(found.values)
    }
    return null
  }
  return {
    createdAt: take(CREATED_NAMES, isTime),
    changedAt: take(CHANGED_NAMES, isTime),
    title: take(['title'], (value) => value !== ''),
    others: [
      ...properties.flatMap(({ name, values }) => propertyAsText(name, values)),
      ...remarks,
    ].filter(Boolean),
    body: text.slice(end + delimiter.length + 2),
  }
}

/** Writes `tags = ["sea"]` as `tags: ["sea"]`. A list may be on several lines. */
const assignedLines = (written: string) =>
  written
    .replace(/=[ \t]*\[[^[\]]*\]/g, (list) => list.replaceAll('\n', ' '))
    .split('\n')
    .filter((line) => !GROUP.test(line))
    .map((line) => line.replace(ASSIGNMENT, '$1: '))

/** Published notes can have all properties on one line, as JSON: `{"title":"Rome","tags":["sea"]}`. */
function propertyLines(written: string): string[] {
  const properties = written.startsWith('{') ? parsedJson(written) : null
  return isRecord(properties)
    ? Object.entries(properties).map(([name, value]) => `${name}: ${JSON.stringify(value)}`)
    : written.split('\n')
}

/** Reads "createdAt" and "created_at" as "created at". */
const keyOf = (name: string) =>
  name
    .replace(/(?<=[a-z])(?=[A-Z])/g, ' ')
    .toLowerCase()
    .replace(/[_-]/g, ' ')
    .trim()

/** Many programs wrap values longer than 80 characters. */
const inOneLine = (values: readonly string[]) => unquoted(values.join(' '))

/** Parses lists written as "[a, b]" or "- a", and quoted values. */
export function valuesIn(written: string): string[] {
  const text = written.trim().replace(/^-[ \t]+/, '')
  const list = /^\[(.*)\]$/.exec(text)?.[1]
  const values = list === undefined ? [text] : (list.match(/ ?(?:"[^"]*"|'[^']*')|[^,]+/g) ?? [])
  return values.map((one) => unquoted(one.trim())).filter((one) => !/^(?:|[>|][+-]?)$/.test(one))
}

function unquoted(text: string): string {
  if (/^'.*'$/.test(text)) return text.slice(1, -1).replaceAll("''", "'")
  const parsed = /^".*"$/.test(text) ? parsedJson(text) : null
  return typeof parsed === 'string' ? parsed : text
}

/**
 * Parses times such as "2021-10-09 9:00" and "October 9, 2021", which are in `zone` unless they name one. A date
 * without a time becomes noon, which is the same day in neighbouring zones. Returns "" if it can't be parsed.
 */
export function timeOf(written: string, zone: string): string {
  const text = written.replace(WEEKDAY_AFTER_DATE, '')
  if (TIMESTAMP.test(text)) return new Date(Number(text)).toISOString()
  const english = text.replace(AROUND_TIME, '').trim()
  if (ENGLISH_TIME.test(english)) {
    const wall = Date.parse(`${english}${english.includes(':') ? '' : ' 12:00'} UTC`)
    return Number.isNaN(wall) ? '' : new Date(wallToInstant(wall, zone)).toISOString()
  }
  const yearFirst = text.replace(DOTTED_DAY, (_day, day, month, year) =>
    [year, month.padStart(2, '0'), day.padStart(2, '0')].join('-'),
  )
  const [, day = '', clock = '12:00', offset = ''] = TIME.exec(yearFirst) ?? []
  const time = isoInstant(
    `${day.replaceAll('/', '-')}T${clock.replace(/^\d:/, '0$&')}${offset}`,
    zone,
  )
  return time === null ? '' : new Date(time).toISOString()
}

/**
 * Reads times from lines in the first paragraph: "Created: October 9, 2021 9:00 AM". The lines stay in the text.
 */
export function statedTimes(text: string, zone: string) {
  const [first = ''] = text.slice(0, MAX_PROPERTIES_LENGTH).trimStart().split('\n\n', 1)
  const properties = first.split('\n').map((line) => PROPERTY.exec(line) ?? [])
  const timeAt = (label: RegExp) =>
    properties
      .filter(([, name = '']) => label.test(keyOf(name)))
      .map(([, , value = '']) => timeOf(value.trim(), zone))
      .find(Boolean)
  return { createdAt: timeAt(CREATION_LABEL), changedAt: timeAt(CHANGE_LABEL) }
}

const isTime = (text: string) => timeOf(text, 'UTC') !== ''

/** Tags become hashtags in the text, because notes have no tags of their own. */
function propertyAsText(name: string, values: readonly string[]): string[] {
  const text = `${name}: ${values.join(', ')}`
  if (values.length === 0 || GENERATED.test(text)) return []
  if (!/^tags?$/i.test(name)) return [text]
  const tags = values.flatMap((value) => value.split(/[ \t]*,[ \t]*|[ \t]+(?=#)/)).filter(Boolean)
  return [tags.map((tag) => `#${tag.replace(/^#/, '').replace(/\s+/g, '-')}`).join(' ')]
}
