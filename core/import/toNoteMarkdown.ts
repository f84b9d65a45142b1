import { openFenceAfter } from '../note-text/codeFence'

// Each pattern begins with a character that can't occur inside it, which avoids quadratic time.
const CODE = '(?<!`)(`{1,20})(?!`)[^`]*\\1(?!`)'
const LABEL = '(?<!\\\\)\\[((?:\\\\.|[^\\\\[\\]])*)\\]'
const ADDRESS = '(<[^<>]*>|[^\\s()<>]*)(?:[ \\t]+"[^"]*")?'
const CODE_OR_LINK = new RegExp(`${CODE}|(!?)${LABEL}\\(${ADDRESS}\\)`, 'g')
const CODE_OR_STAR = new RegExp(`${CODE}|(?<=\\d)\\\\\\*(?=\\d)`, 'g')
const CODE_OR_TAG = new RegExp(`${CODE}|(?<!\\\\)</?(u|mark)(?: class="(green|pink|blue)")?>`, 'g')

const CODE_OR_NAME_LINK = new RegExp(
  `${CODE}|(!?)\\[\\[([^\\[\\]|]+)(?:\\|([^\\[\\]]*))?\\]\\]`,
  'g',
)

/** The start of a web address without "https://", such as "example.de". Doesn't match file names such as "notes.md". */
const SITE =
  '(?:[a-z\\d-]+\\.)+(?:com|org|net|edu|gov|info|app|dev|(?!md|js|ts|py|gz)[a-z]{2})(?![\\w.-])'
const RELATIVE_PATH = new RegExp(
  `^(?!<?(?:[a-z][a-z\\d+.-]*:|//|www\\.|${SITE}))<?(?:\\.{0,2}/|[^./]+/|.*\\.[a-z\\d]{2,5}>?$)`,
  'i',
)
const FILE_NAME = /\.[a-z][a-z\d]{1,4}$/i
const NOTE_PATH = /\.md>?$/i

/** Links to files and notes in the library. An export replaces them with relative paths. */
const OWN_ADDRESS = /\]\(fendles:\/\/(note\/)?[^\s()]+\)/g

const MARKERS: Record<string, string> = { u: '++', mark: '==' }

/** In characters. Longer texts, such as books and logs, aren't converted, because that would take too long. */
const MAX_TEXT_LENGTH = 100_000

/**
 * Converts Markdown from other editors and from our own export to the form used in notes: removes the two spaces at
 * line ends, writes HTML formatting as Markdown, and removes links to local files, which would lead nowhere.
 */
export function toNoteMarkdown(text: string): string {
  return withLines(text, convertLine)
}

/** Some editors link notes and files by name: "[[Rome|the city]]", "![[sun.png]]". */
export function nameLinksToText(text: string): string {
  if (!text.includes('[[')) return text
  return withLines(text, (line) =>
    line.replace(CODE_OR_NAME_LINK, (found, _ticks, sign, name, label) => {
      if (name === undefined) return found
      if (sign === '!' && FILE_NAME.test(name)) return ''
      return label || name.replace(/^.*[/#](?=.)/, '')
    }),
  )
}

/** Changes each line outside code blocks. */
function withLines(text: string, change: (line: string) => string): string {
  if (text.length > MAX_TEXT_LENGTH) return text
  let fence: string | null = null
  const lines = text.split('\n').map((line) => {
    const previous = fence
    fence = openFenceAfter(line, previous)
    return previous === null && fence === null ? change(line) : line
  })
  return lines.join('\n')
}

/** Changes links to files and notes in the same way as exporting a note and importing it again. */
export function textAfterReimport(content: string): string {
  return content.includes('fendles://')
    ? toNoteMarkdown(
        content.replace(OWN_ADDRESS, (_link, isNote) => (isNote ? '](./note.md)' : '](./file)')),
      )
    : content
}

function convertLine(line: string): string {
  const text = unescapeStars(line.includes('](') ? removeFileLinks(line) : line)
  return (text.includes('</') ? tagsToMarkers(text) : text).replace(/(?<! ) {2,}$/, '')
}

/** Between digits, "*" isn't formatting: "2*3". */
function unescapeStars(line: string): string {
  if (!line.includes('\\*')) return line
  return line.replace(CODE_OR_STAR, (found) => (found === '\\*' ? '*' : found))
}

function removeFileLinks(line: string): string {
  return line.replace(CODE_OR_LINK, (found, _ticks, sign, label, address) => {
    if (address === undefined || !RELATIVE_PATH.test(address)) return found
    const isAlone = sign === '!' || (found === line.trim() && !NOTE_PATH.test(address))
    return isAlone && FILE_NAME.test(label) ? '' : label
  })
}

/** Unmatched tags are ordinary text and stay. */
function tagsToMarkers(line: string): string {
  const open: Record<string, number> = { u: 0, mark: 0 }
  line.replace(CODE_OR_TAG, (found, _ticks, tag) => {
    if (tag) open[tag] = (open[tag] ?? 0) + (found.startsWith('</') ? -1 : 1)
    return found
  })
  return line.replace(CODE_OR_TAG, (found, _ticks, tag, color) => {
    if (!tag || open[tag] !== 0) return found
    return (MARKERS[tag] ?? found) + (color ? `{${color}}` : '')
  })
}
