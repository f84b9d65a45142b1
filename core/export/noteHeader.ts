import { sixDigitTime } from '../dates/rowTime'
import { timeOf, valuesIn } from '../import/noteProperties'
import { parsedJson } from '../values/parsedJson'

/** What stands at the top of an exported note, over its words, and in no other place of the file. */
export type NoteHeader = {
  createdAt: string
  changedAt: string
  /** The names from the top fendle down, first of the one in whose folder the note lies. */
  fendles: string[][]
  link: string | null
  isArchived: boolean
  /** False where the first heading is one of the note's words, because the note has no title. */
  isTitled: boolean
}

/** What else the person set. Nobody reads it again: notes from elsewhere come in without. */
type NoteSettings = {
  isPinned?: boolean
  /** A day, with a time if there is one. */
  dueOn?: string | null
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
/** One field, with the lines of its list. */
const FIELD = /^([a-z ]+):[ \t]*(.*)((?:\n[ \t]*- .*)*)$/gm

/** The header in the form that other editors read and show as properties. */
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
  words: string
  /** The lines that somebody wrote into the header in another editor. */
  added?: string
}

/** The header of a file with the words below it, or null for a file that no export wrote. */
export function readNoteHeader(file: string): ReadNote | null {
  const lines = file.replace(/^\uFEFF/, '').replace(/\r\n?/g, '\n')
  const end = lines.startsWith(`${EDGE}\n`) ? lines.indexOf(`\n${EDGE}\n`, EDGE.length) : -1
  if (end < 0) return null
  const fields = new Map<string, string>()
  const others = lines
    .slice(EDGE.length + 1, end + 1)
    .replace(FIELD, (field, name, value, list) => {
      if (!OWN_FIELDS.has(name)) return field
      fields.set(name, value.trim() || list)
      return ''
    })
  const changed = fields.get('changed') ?? ''
  // Other editors leave out the "Z" with which they were written.
  const createdAt = timeOf(fields.get('created') ?? '', 'UTC')
  const changedAt = changed === '' ? createdAt : timeOf(changed, 'UTC')
  // Other editors write when a note was created, too, and have its name and folder elsewhere.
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
  const words = lines.slice(end + EDGE.length + 2).replace(/^\n+/, '')
  return { header, words, added: others.trim() || undefined }
}

/** A fendle with those around it in one line, as folders are written: "Travel/Rome". */
export function fendlePathText(names: readonly string[]): string {
  return names.map((name) => name.replace(/[\\/]/g, '\\$&')).join('/')
}

export function fendlePathNames(text: string): string[] {
  const names = text.match(/(?:\\.|[^\\/])+/g) ?? []
  return names.map((name) => name.replace(/\\(.)/g, '$1'))
}

/** Other editors leave the fraction out of times, or can't read six digits. */
function shortTime(time: string): string {
  return new Date(time).toISOString()
}

function listed(list: string): string[] {
  return list.split('\n').flatMap(valuesIn)
}

/** JSON's texts are YAML's too, whatever they hold. */
function quoted(text: string): string {
  return JSON.stringify(text)
}

/** Other editors write a text in quotes of their own, or without. */
function unquoted(value: string): string {
  const text = value.trim()
  const parsed = text.startsWith('"') ? parsedJson(text) : null
  if (typeof parsed === 'string') return parsed
  return text.startsWith("'") ? text.slice(1, -1).replaceAll("''", "'") : text
}
