import { sixDigitTime } from '../dates/rowTime'
import { timeOf, valuesIn } from '../import/noteProperties'
import { parsedJson } from '../values/parsedJson'

export type NoteHeader = {
  createdAt: string
  changedAt: string
  /** Each fendle as a path of names from the top level. The first one decides the folder of the exported note. */
  fendles: string[][]
  link: string | null
  isArchived: boolean
  /**
   * Whether a heading at the start of the text is the note's title. If false, an import leaves the
   * heading in the text.
   */
  isTitled: boolean
}

/** For people to read. An import ignores these settings. */
type NoteSettings = {
  isPinned?: boolean
  /** A day, with a time if the note has one. */
  dueOn?: string | null
  /** The name of the place where the note was written. */
  writtenAt?: string | null
}

const EDGE = '---'
const OWN_FIELDS = new Set([
  'created',
  'changed',
  'fendles',
  'link',
  'archived',
  'titled',
  'pinned',
  'due on',
  'written at',
])
const OWN_TIME = /\.\d{3}Z$/
/** A field with the lines of its list. */
const FIELD = /^([a-z ]+):[ \t]*(.*)((?:\n[ \t]*- .*)*)$/gm

/** The header as YAML front matter, which other editors show as properties. */
export function noteHeaderText(header: NoteHeader & NoteSettings): string {
  const { createdAt, changedAt, fendles, link, isArchived, isTitled } = header
  const { isPinned, dueOn, writtenAt } = header
  const lines = [
    `created: ${shortTime(createdAt)}`,
    `changed: ${shortTime(changedAt)}`,
    ...(fendles.length > 0 ? ['fendles:'] : []),
    ...fendles.map((names) => `  - ${quoted(fendlePathText(names))}`),
    ...(link === null ? [] : [`link: ${quoted(link)}`]),
    ...(isArchived ? ['archived: true'] : []),
    ...(isTitled ? [] : ['titled: false']),
    ...(isPinned ? ['pinned: true'] : []),
    ...(dueOn ? [`due on: ${quoted(dueOn)}`] : []),
    ...(writtenAt ? [`written at: ${quoted(writtenAt)}`] : []),
  ]
  return `${[EDGE, ...lines, EDGE].join('\n')}\n\n`
}

type ReadNote = {
  header: NoteHeader
  text: string
  /** Lines added to the header in another editor. */
  added?: string
}

/** Null if our export didn't write the file. */
export function readNoteHeader(file: string): ReadNote | null {
  const content = file.replace(/^\uFEFF/, '').replace(/\r\n?/g, '\n')
  const end = content.startsWith(`${EDGE}\n`) ? content.indexOf(`\n${EDGE}\n`, EDGE.length) : -1
  if (end < 0) return null
  const fields = new Map<string, string>()
  const others = content
    .slice(EDGE.length + 1, end + 1)
    .replace(FIELD, (field, name, value, list) => {
      if (!OWN_FIELDS.has(name)) return field
      fields.set(name, value.trim() || list)
      return ''
    })
  const changed = fields.get('changed') ?? ''
  // Other editors may remove the "Z", so times without a zone are in UTC.
  const createdAt = timeOf(fields.get('created') ?? '', 'UTC')
  const changedAt = changed === '' ? createdAt : timeOf(changed, 'UTC')
  // Other editors also write a creation date, so only these fields prove that the file is ours.
  const isOwn = fields.has('fendles') || fields.has('titled') || OWN_TIME.test(changed)
  if (!isOwn || !createdAt || !changedAt) return null
  const header = {
    createdAt: sixDigitTime(createdAt),
    changedAt: sixDigitTime(changedAt),
    fendles: listed(fields.get('fendles') ?? '').map(fendlePathNames),
    link: unquoted(fields.get('link') ?? '') || null,
    isArchived: fields.get('archived') === 'true',
    isTitled: fields.get('titled') !== 'false',
  }
  const text = content.slice(end + EDGE.length + 2).replace(/^\n+/, '')
  return { header, text, added: others.trim() || undefined }
}

/** Written like a folder: "Travel/Rome". */
export function fendlePathText(names: readonly string[]): string {
  return names.map((name) => name.replace(/[\\/]/g, '\\$&')).join('/')
}

export function fendlePathNames(text: string): string[] {
  const names = text.match(/(?:\\.|[^\\/])+/g) ?? []
  return names.map((name) => name.replace(/\\(.)/g, '$1'))
}

/** Writes three fraction digits. Stored times have six, which some editors can't parse. */
function shortTime(time: string): string {
  return new Date(time).toISOString()
}

function listed(list: string): string[] {
  return list.split('\n').flatMap(valuesIn)
}

/** Every JSON string is valid YAML. */
function quoted(text: string): string {
  return JSON.stringify(text)
}

/** Other editors use different quotes or none. */
function unquoted(value: string): string {
  const text = value.trim()
  const parsed = text.startsWith('"') ? parsedJson(text) : null
  if (typeof parsed === 'string') return parsed
  return text.startsWith("'") ? text.slice(1, -1).replaceAll("''", "'") : text
}
