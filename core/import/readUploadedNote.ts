import { sixDigitTime } from '../dates/rowTime'
import { readNoteHeader } from '../export/noteHeader'
import { foldCase } from '../ids/textFolding'
import { FENDLE_MAX_LEVELS } from '../limits/limits'
import { addressRanges, LINK_START } from '../links/addressesInText'
import { normalizeAddress } from '../links/webAddress'
import { plainText } from '../note-text/plainText'
import { separateLines } from '../note-text/separateLines'
import { textFromElsewhere } from '../note-text/textFromElsewhere'
import { wellFormed } from '../text-merge/wellFormed'
import { decodeReferences } from '../values/decodeReferences'
import type { UploadedNote } from '../wire/imports'
import { escapeBackslashes } from './escapeBackslashes'
import { normalizeForeignMarkdown } from './normalizeForeignMarkdown'
import { readNoteProperties, statedTimes, timeOf } from './noteProperties'
import { changeLines, changeWords } from './outsideCode'
import { splitItalics, toNoteMarkdown } from './toNoteMarkdown'
import { wikiToMarkdown } from './wikiToMarkdown'
import { withoutDrawing } from './withoutDrawing'

type ImportedNote = {
  title: string | null
  content: string
  createdAt: string
  changedAt: string
  /** Each is a path of names from the top level down. */
  fendles: string[][]
  link: string | null
  isArchived: boolean
}

/** The text of a note that has only a title. A space, because a note's text can't be empty. */
const EMPTY_CONTENT = ' '
/** Longer lines aren't titles, even if they begin with "#". */
const MAX_HEADING_LENGTH = 1000
const MAX_FIRST_LINE_LENGTH = 200
const MAX_FENDLES = 100
/** Some programs cut off long file names. A name with fewer letters and digits than this counts as complete. */
const SHORTENED_NAME_LENGTH = 30
/** In file names, many Germans write "ü" as "ue". */
const UMLAUT = /[äöü]/g
/**
 * The start of a list item, quote, table, code block or tag. Such a line is never used as the title, although some
 * programs name a note's file after it.
 */
const BLOCK_START = /^(?:(?:[-*+]|\d+[.)])[ \t]|>|```|~~~|\||#+(?![#\s]))/

/** Wikis write headings as "== Rome ==". In Markdown, "## Rome ##" is valid too. */
const HEADING_SIGNS = /^(?:#+|=+)[ \t]|[ \t]=+$|(?<=^#.*)[ \t]#+$/g

/** A first line with "===" or "---" below it, which is Markdown's other way to write a heading. */
const HEADING_UNDERLINE = /^(.*)\n(?:={2,}|-{2,})[ \t]*(?=\n|$)/

/** `zone` is the person's time zone. Times without an offset are in that zone. */
type ReadingContext = { now: string; zone: string }

/** Null if the note has neither text nor a name. */
export function readUploadedNote(note: UploadedNote, context: ReadingContext): ImportedNote | null {
  const { now } = context
  const text = textFromElsewhere(wellFormed(note.text))
  const exported = readNoteHeader(text)
  if (!exported) return plainNote(note, { text, ...context })
  const { header, added } = exported
  const content = toNoteMarkdown(exported.text)
  const { title, ...rest } = header.isTitled ? splitHeading(content) : untitled(content)
  // The upload may contain anything, because everybody who knows the person's pairing code can send one.
  const ownLink = normalizeAddress(header.link)?.original ?? null
  // A note has only one link, so another one in its heading stays in the text.
  const noteBody = ownLink && rest.link ? content : rest.body
  const body = added ? [noteBody.trimEnd(), ...addedText(added, title)].join('\n\n') : noteBody
  if (title === null && body.trim() === '') return null
  return {
    title,
    content: contentOf(body),
    createdAt: earlier(header.createdAt, now),
    changedAt: earlier(header.changedAt, now),
    fendles: header.fendles.slice(0, MAX_FENDLES).map(fendleNames).filter(isNotEmpty),
    link: ownLink ?? rest.link,
    isArchived: header.isArchived,
  }
}

/** Lines that another editor added to the header of an exported note. Leaves out a title that the note already has. */
function addedText(lines: string, title: string | null): string[] {
  const properties = readNoteProperties(`---\n${lines}\n---\n`)
  if (!properties) return [lines]
  const isOther = properties.title && !matchesName(properties.title, title ?? '')
  return [...(isOther ? [`title: ${properties.title}`] : []), ...properties.others]
}

function plainNote(
  note: UploadedNote,
  { text, now, zone }: ReadingContext & { text: string },
): ImportedNote | null {
  const written = text.replace(/^\uFEFF/, '')
  const whole = withoutDrawing(wikiToMarkdown(written))
  const isWordlessDrawing = whole === '' && written !== ''
  const properties = readNoteProperties(whole)
  const { fileName, folders } = fileNameAndFolders(note)
  const isAboutFolder = FOLDER_NOTE.test(fileName)
  const name = isAboutFolder ? '' : fileName.replace(NO_TITLE, '')
  const statedTitle = properties?.title ?? null
  const path = pathInName(name, statedTitle)
  const hasOwnName = statedTitle !== null && path.length === 0 && isOwnName(name, statedTitle)
  const all = [
    (properties?.body ?? whole).trimEnd(),
    ...(hasOwnName ? [`title: ${statedTitle}`] : path),
    ...(properties?.others ?? []),
  ].join('\n\n')
  const normalized = normalizeForeignMarkdown(
    note.isPlainText ? escapeTyped(all) : changeLines(all, withoutBreakMarker),
  )
  const given = wellFormed(decodeReferences(hasOwnName ? name : (statedTitle ?? name))).trim()
  // A name can be the whole note: "Call the plumber".
  if (isWordlessDrawing || (normalized.trim() === '' && given === '')) return null
  const markdown = toNoteMarkdown(normalized)
  const { title, link, ...rest } = splitName(markdown, given) ?? {
    ...untitled(markdown),
    title: given,
  }
  const body = note.isPlainText ? separateLines(rest.body) : splitItalics(rest.body)
  const folder = fendleNames(folders)
  const stated = (time: string | null | undefined) => (time && timeOf(time, zone)) || undefined
  const inText = statedTimes(body, zone)
  const created =
    stated(properties?.createdAt) ??
    note.createdAt ??
    stated(timeInName(fileName)) ??
    inText.createdAt
  const changedAt =
    stated(properties?.changedAt) ?? inText.changedAt ?? note.changedAt ?? created ?? now
  return {
    title: title ?? (isAboutFolder ? (folder.at(-1) ?? null) : null),
    content: contentOf(body),
    createdAt: earlier(sixDigitTime(created ?? changedAt), now),
    changedAt: earlier(sixDigitTime(changedAt), now),
    fendles: [folder].filter(isNotEmpty),
    link,
    isArchived: false,
  }
}

/** The start of a reference such as "&lt;". */
const REFERENCE_START = /&(?=#?\w{1,30};)/g
const TAG_START = /(?<!\\)<(?=\/?[a-z][a-z\d]*(?:[\s/][^<>]*)?>|!--)/gi

/** In plain text, HTML and backslashes are what a person wrote about, not formatting: "<br> starts a new line". */
const escapeTyped = (text: string) =>
  changeLines(text, (line) =>
    changeWords(line, (words) =>
      escapeBackslashes(words.replace(REFERENCE_START, '&amp;')).replace(TAG_START, '\\<'),
    ),
  )

/** Markdown's other way to write a line break. Doesn't match paths such as "C:\" and "C:\Users\". */
const BACKSLASH_AT_END = /^((?:[^\\]|\\[^\w\s])*)(?<!\b[a-z]:)\\$/i

const withoutBreakMarker = (line: string) => line.replace(BACKSLASH_AT_END, '$1')

/** Some programs add an id to every name. */
const ID_SUFFIX = / [\da-f]{32}$/i
/**
 * The name of a note about its folder. Without a heading, such a note gets the folder's name as its title. "Index" is more
 * likely a name that a person chose.
 */
const FOLDER_NOTE = /^(?:index|README|[Rr]eadme)$/
/**
 * File names that aren't titles: the numbers that programs give to notes without a title ("Untitled 2", "Untitled
 * Note-33"), and the time at which a note was made ("202110091830").
 */
const NO_TITLE = /^(?:untitled(?: note)?[ ._-]*\(?\d*\)?|\d{12}|\d{14})$/i
/** Outliners write signs that file names can't contain as "%3F", and "/" as "___". */
const ESCAPED_SLASH = /(?<=[^\s_])___(?=[^\s_])/g
const ESCAPED_SIGN = /%(?:2[\dA-F]|3[A-F]|5[B-E]|7[B-E])/gi
/** A folder that contains a single note and its pictures. */
const NOTE_FOLDER = /\.(?:textbundle|textpack)$/i

function fileNameAndFolders(note: UploadedNote): { fileName: string; folders: string[] } {
  const name = plainName(note.title ?? '')
    .replace(ESCAPED_SLASH, '/')
    .replace(ESCAPED_SIGN, decodeURIComponent)
  const folders = (note.folder ?? '').split('/', 1000).filter((one) => !/^\.\.?$/.test(one))
  const last = folders.at(-1) ?? ''
  const isNoteFolder = NOTE_FOLDER.test(last)
  return {
    fileName: (isNoteFolder ? last.replace(NOTE_FOLDER, '') : name).replace(ID_SUFFIX, ''),
    folders: (isNoteFolder ? folders.slice(0, -1) : folders).map((one) =>
      one.replace(ID_SUFFIX, ''),
    ),
  }
}

type SplitNote = Pick<ImportedNote, 'title' | 'link'> & { body: string }

const untitled = (content: string): SplitNote => ({ title: null, link: null, body: content })

/**
 * Uses the first line as the title if it repeats `name`, or if it is a heading and `name` is empty. Any other heading
 * stays in the text.
 */
function splitName(content: string, name: string): SplitNote | null {
  const heading = splitHeading(content)
  const title = heading.title ?? ''
  if (name === '' || matchesName(title, name) || isNumberIn(title, name)) return heading
  const text = content.trimStart()
  const [line = ''] = text.slice(0, MAX_FIRST_LINE_LENGTH).split('\n', 1)
  const isWhole = line.length < MAX_FIRST_LINE_LENGTH
  if (!isWhole || BLOCK_START.test(line) || !matchesName(line, name)) return null
  const lineTitle = plainText(line.replace(HEADING_SIGNS, '')).trim()
  return splitTitle(text.replace(HEADING_UNDERLINE, '$1'), line, lineTitle)
}

/** The file of a diary page or chapter can be named after its number only: "09" for "Saturday 09 Oct 2021". */
const isNumberIn = (title: string, name: string) =>
  /^\d\d?$/.test(name) && title.split(/\D+/).includes(name)

/** Compares loosely, because file names lack some characters and may be shortened. */
function matchesName(title: string, name: string): boolean {
  const [foldedTitle, foldedName] = [title, name].map((text) =>
    foldCase(text)
      .replace(UMLAUT, (letter) => `${letter.normalize('NFD').charAt(0)}e`)
      .replace(/[^\p{L}\p{N}]+/gu, ''),
  )
  if (!foldedTitle || !foldedName) return title.trim() === name
  const mayBeShortened = foldedName.length >= SHORTENED_NAME_LENGTH
  return foldedTitle === foldedName || (mayBeShortened && foldedTitle.startsWith(foldedName))
}

/**
 * Whether a person chose the file's name, so that it differs from the title in the properties. In many apps the name is
 * what people see, and the title may be that of a book the note is about. Programs that name files after the title may
 * add numbers, and shorten it only to plain words without spaces: "2021-10-09-rome".
 */
function isOwnName(name: string, title: string): boolean {
  const isWritten = /\p{L}/u.test(name) && /[^!-~]/.test(name)
  return isWritten && !matchesName(title.replace(/\d/g, ''), name.replace(/\d/g, ''))
}

/**
 * Some apps have no folders and name files after their path: "travel.italy.hotels" for "Hotels". The path is kept in
 * the text, because many such notes have the same title, and people search for the path.
 */
function pathInName(name: string, title: string | null): string[] {
  const folders = name.split('.')
  const lastPart = folders.pop() ?? ''
  // Numbers only give chapters their order: "1.introduction". A space follows an abbreviation: "Mr. Hill".
  const isPath =
    title !== null &&
    /\p{L}/u.test(folders.join()) &&
    /^\S/.test(lastPart) &&
    matchesName(title, lastPart)
  return isPath ? [name.replaceAll('.', ' › ')] : []
}

/**
 * The day at the start of the names of diary pages and blog posts, such as "2021-10-09-rome" and "9.10.2021". Some
 * programs add the time: "202110091830". Any other name is returned as it is, because it may be a day in words:
 * "October 9th, 2021".
 */
function timeInName(name: string): string {
  const [dottedDay] = /^\d\d?\.\d\d?\.\d{4}(?!\d)/.exec(name) ?? []
  if (dottedDay) return dottedDay
  const [, year, , month, day, hour, minute] =
    /^(\d{4})([-_]?)(\d\d)\2(\d\d)(?:(\d\d)(\d\d)(?:\d\d)?)?(?!\d)/.exec(name) ?? []
  if (!year) return name
  return `${year}-${month}-${day}${hour ? ` ${hour}:${minute}` : ''}`
}

/** Other editors, and our own export, write the title as the first heading. */
function splitHeading(content: string): SplitNote {
  const text = content.replace(/^\n+/, '')
  const [line = ''] = text.slice(0, MAX_HEADING_LENGTH).split('\n', 1)
  const isHeading = /^#[ \t]/.test(line) && line.length < MAX_HEADING_LENGTH
  // "# Title #" is valid Markdown too, but the "#" in "C#" belongs to the name.
  const heading = line.slice(1).replace(/[ \t]+#*[ \t]*$/, '')
  const title = isHeading ? plainText(heading).trim() : ''
  return title === '' ? untitled(content) : splitTitle(text, line, title)
}

/**
 * A title is plain text. The address of a link in it becomes the note's link: "# [HTTP](https://…)". The line also stays
 * in the text if it has several links, or a picture.
 */
function splitTitle(text: string, line: string, title: string): SplitNote {
  const [address, ...others] = addressRanges(line, LINK_START)
    .map(({ start, end }) => line.slice(start, end))
    .filter((found) => !title.includes(found))
  const body = text.slice(line.length)
  if (address === undefined) return { title, link: null, body }
  const isOneLink = others.length === 0 && !line.includes('![')
  const link = (isOneLink && normalizeAddress(address)?.original) || null
  return { title, link, body: link === null ? text : body }
}

/** Leading spaces in the first line may be indentation, so they are kept. */
function contentOf(body: string): string {
  const content = body.trimEnd()
  const start = content.lastIndexOf('\n', Math.max(0, content.search(/\S/))) + 1
  return content.slice(start) || EMPTY_CONTENT
}

function fendleNames(folders: readonly string[]): string[] {
  return (
    folders
      .map(plainName)
      .filter((name) => name !== '')
      // Notes from deeper folders go to the fendle on the last level.
      .slice(0, FENDLE_MAX_LEVELS)
  )
}

/** macOS stores accented letters in file names as two characters. */
function plainName(name: string): string {
  return wellFormed(name).normalize().replaceAll('\0', '').trim()
}

const isNotEmpty = (names: readonly string[]) => names.length > 0

/** With a time in the future, the note would stay at the top of lists. */
function earlier(time: string, now: string): string {
  return time < now ? time : now
}
