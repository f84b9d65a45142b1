import { sixDigitTime } from '../dates/rowTime'
import { isDayKey } from '../dates/zones'
import { readNoteHeader } from '../export/noteHeader'
import { FENDLE_MAX_LEVELS } from '../ids/limits'
import { foldCase } from '../ids/textFolding'
import { normalizeAddress } from '../links/webAddress'
import { plainText } from '../note-text/plainText'
import { wellFormed } from '../text-merge/wellFormed'
import type { UploadedNote } from '../wire/imports'
import { readNoteProperties, statedDay, timeOf } from './noteProperties'
import { linksInWords, ownMarkdown } from './ownMarkdown'

/** What an uploaded note becomes in a library. */
type ImportedNote = {
  title: string | null
  content: string
  createdAt: string
  changedAt: string
  /** The names of its fendles, each from the top one down. */
  fendles: string[][]
  link: string | null
  isArchived: boolean
}

/** What a note with a title and nothing else holds. */
const NO_WORDS = ' '
/** Longer ones are no title, whatever sign they begin with. */
const MAX_HEADING_LENGTH = 1000
const MAX_FIRST_LINE_LENGTH = 200
const MAX_FENDLES = 100
/** In letters. Some programs cut off the names of files behind so many. */
const CUT_NAME = 30
/** Some programs call a note after its first list item or table cell, or after the language of its code. */
const BLOCK_START = /^(?:(?:[-*+>]|\d+[.)])[ \t]|```|~~~|\|)/

/** `zone`: where the person is, whose clock most programs wrote down. */
type Place = { now: string; zone: string }

/** Null for a note without a word. */
export function readUploadedNote(note: UploadedNote, place: Place): ImportedNote | null {
  const { now } = place
  const text = wellFormed(note.text).replaceAll('\0', '')
  const exported = readNoteHeader(text)
  if (!exported) return plainNote(note, { text, ...place })
  const { header, words, added } = exported
  const { title, body: own } = header.isTitled ? splitHeading(words) : { title: null, body: words }
  const body = added ? [own.trimEnd(), ...addedWords(added, title)].join('\n\n') : own
  if (title === null && body.trim() === '') return null
  return {
    title,
    content: contentOf(body),
    createdAt: earlier(header.createdAt, now),
    changedAt: earlier(header.changedAt, now),
    fendles: header.fendles.slice(0, MAX_FENDLES).map(fendleNames).filter(isNotEmpty),
    // Whoever has a code can have written it.
    link: normalizeAddress(header.link)?.original ?? null,
    isArchived: header.isArchived,
  }
}

/** What another editor says of an exported note, without what the note says itself. */
function addedWords(lines: string, title: string | null): string[] {
  const properties = readNoteProperties(`---\n${lines}\n---\n`)
  if (!properties) return [lines]
  const isOther = properties.title && !isNamed(properties.title, title ?? '')
  return [...(isOther ? [`title: ${properties.title}`] : []), ...properties.others]
}

function plainNote(
  note: UploadedNote,
  { text, now, zone }: Place & { text: string },
): ImportedNote | null {
  const whole = text.replace(/^\uFEFF/, '').replace(/\r\n?/g, '\n')
  const properties = readNoteProperties(whole)
  const all = [(properties?.body ?? whole).trimEnd(), ...(properties?.others ?? [])].join('\n\n')
  const words = linksInWords(all)
  const { name, folders } = nameAndFolders(note)
  if (words.trim() === '' && !properties?.title) return null
  const given = properties?.title ?? name
  const { title, body } = splitName(words, given) ?? { title: given, body: words }
  const folder = fendleNames(folders)
  const stated = (time: string | null | undefined) => (time ? timeOf(time, zone) : undefined)
  const created =
    stated(properties?.createdAt) ??
    note.createdAt ??
    stated(dayOfName(name)) ??
    statedDay(body, zone) ??
    undefined
  const changedAt = stated(properties?.changedAt) ?? note.changedAt ?? created ?? now
  return {
    title,
    content: contentOf(body),
    createdAt: earlier(sixDigitTime(created ?? changedAt), now),
    changedAt: earlier(sixDigitTime(changedAt), now),
    fendles: [folder].filter(isNotEmpty),
    link: null,
    isArchived: false,
  }
}

/** Some programs write an id behind each name. */
const ID = / [\da-f]{32}$/i
/** A folder that is one note, with its pictures beside the text. */
const NOTE_FOLDER = /\.(?:textbundle|textpack)$/i

function nameAndFolders(note: UploadedNote): { name: string; folders: string[] } {
  const name = plainName(note.title ?? '')
  // These say where a folder lies, and are no names.
  const folders = (note.folder ?? '').split('/', 1000).filter((one) => !/^\.\.?$/.test(one))
  const last = folders.at(-1) ?? ''
  const isFolder = NOTE_FOLDER.test(last)
  return {
    name: (isFolder ? last.replace(NOTE_FOLDER, '') : name).replace(ID, ''),
    folders: (isFolder ? folders.slice(0, -1) : folders).map((one) => one.replace(ID, '')),
  }
}

/** A file often begins with its own name. Another heading is one of its words. */
function splitName(words: string, name: string): { title: string | null; body: string } | null {
  const heading = splitHeading(words)
  if (name === '' || isNamed(heading.title ?? '', name)) return heading
  const text = words.trimStart()
  const [line = ''] = text.slice(0, MAX_FIRST_LINE_LENGTH).split('\n', 1)
  const isWhole = line.length < MAX_FIRST_LINE_LENGTH
  if (!isWhole || BLOCK_START.test(line) || !isNamed(line, name)) return null
  return { title: plainText(line).trim(), body: text.slice(line.length) }
}

/** Names of files lack some signs, and the end of what is long. */
function isNamed(title: string, name: string): boolean {
  const [whole, known] = [title, name].map((text) => foldCase(text).replace(/[^\p{L}\p{N}]+/gu, ''))
  if (!whole || !known) return title.trim() === name
  return whole === known || (known.length >= CUT_NAME && whole.startsWith(known))
}

/** "2021-10-09" is a page of a diary. */
function dayOfName(name: string): string | null {
  const day = name.replaceAll('_', '-')
  return isDayKey(day) ? day : null
}

/** Other editors, and our own export, have the title as the first heading. */
function splitHeading(words: string): { title: string | null; body: string } {
  const text = words.replace(/^\n+/, '')
  const [line = ''] = text.slice(0, MAX_HEADING_LENGTH).split('\n', 1)
  const isHeading = /^#[ \t]/.test(line) && line.length < MAX_HEADING_LENGTH
  // "# Title #" is another way to write it, but "C#" is a name.
  const heading = line.slice(1).replace(/[ \t]+#*[ \t]*$/, '')
  const title = isHeading ? plainText(heading).trim() : ''
  return title === '' ? { title: null, body: words } : { title, body: text.slice(line.length) }
}

/** The first line may begin with spaces that mean something. */
function contentOf(body: string): string {
  const words = ownMarkdown(body).trimEnd()
  const start = words.lastIndexOf('\n', Math.max(0, words.search(/\S/))) + 1
  return words.slice(start) || NO_WORDS
}

function fendleNames(folders: readonly string[]): string[] {
  return (
    folders
      .map(plainName)
      .filter((name) => name !== '')
      // Deeper folders count as the last one.
      .slice(0, FENDLE_MAX_LEVELS)
  )
}

/** Macs write accents apart from their letters in the names of files, and a search finds no "й" then. */
function plainName(name: string): string {
  return wellFormed(name).normalize().replaceAll('\0', '').trim()
}

const isNotEmpty = (names: readonly string[]) => names.length > 0

/** A clock that was ahead would keep the note at the top of every list. */
function earlier(time: string, now: string): string {
  return time < now ? time : now
}
