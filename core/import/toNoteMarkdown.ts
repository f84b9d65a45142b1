import { decodeReferences } from '../values/decodeReferences'
import { CODE, changeLines, changeWords } from './outsideCode'
import { tagsToMarkdown } from './tagsToMarkdown'

// Each pattern begins with a character that can't occur inside it, which avoids quadratic time.
const LABEL = '(?<!\\\\)\\[((?:\\\\.|[^\\\\[\\]])*)\\]'
const ADDRESS = '(<[^<>]*>|[^\\s()<>]*)(?:[ \\t]+"[^"]*")?'
const CODE_OR_LINK = new RegExp(`${CODE}|(!?)${LABEL}\\(${ADDRESS}\\)`, 'g')
const CODE_OR_STAR = new RegExp(`${CODE}|(?<=\\d)\\\\\\*(?=\\d)`, 'g')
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

const EMPTY_PARAGRAPH = /(?<=\n\n)(?:(?:&nbsp;|<br ?\/?>)[ \t]*)+\n\n/gi
const INDENTATION = /^(?:&nbsp;)+/
/** Characters that could be read as Markdown. */
const MARKDOWN_SIGN = /[\\`*_~[\]<|]/

/**
 * Converts Markdown from other editors and from our own export to the form used in notes: removes the two spaces at
 * line ends, writes HTML formatting as Markdown, and removes links to local files, which would lead nowhere.
 */
export function toNoteMarkdown(text: string): string {
  return changeLines(text, convertLine)
}

/** Some editors write an empty paragraph between others, where notes need nothing but the empty line. */
export function removeEmptyParagraphs(text: string): string {
  return text.replace(EMPTY_PARAGRAPH, '')
}

/** Some editors link notes and files by name: "[[Rome|the city]]", "![[sun.png]]". */
export function nameLinksToText(text: string): string {
  if (!text.includes('[[')) return text
  return changeLines(text, (line) =>
    line.replace(CODE_OR_NAME_LINK, (found, _ticks, sign, name, label) => {
      if (name === undefined) return found
      if (sign === '!' && FILE_NAME.test(name)) return ''
      return label || name.replace(/^.*[/#](?=.)/, '')
    }),
  )
}

/**
 * Many editors write characters as HTML references, such as "&amp;" and "&nbsp;". Notes show these as typed, and so does
 * our own export.
 */
export function referencesToText(text: string): string {
  if (!text.includes('&')) return text
  return changeLines(text, (line) => {
    const decoded = changeWords(line, (words) =>
      decodeReferences(words.replace(INDENTATION, keptSpaces), (character) =>
        MARKDOWN_SIGN.test(character) ? `\\${character}` : character,
      ),
    )
    return decoded.trim() === '' ? '' : decoded
  })
}

/** As non-breaking spaces, because Markdown ignores other spaces at the start of a line. */
const keptSpaces = (references: string) => '\u00a0'.repeat(references.length / '&nbsp;'.length)

/** Changes links to files and notes in the same way as exporting a note and importing it again. */
export function textAfterReimport(content: string): string {
  return content.includes('fendles://')
    ? toNoteMarkdown(
        content.replace(OWN_ADDRESS, (_link, isNote) => (isNote ? '](./note.md)' : '](./file)')),
      )
    : content
}

function convertLine(line: string): string {
  const text = tagsToMarkdown(line)
  return unescapeStars(text.includes('](') ? removeFileLinks(text) : text).replace(
    /(?<! ) {2,}$/,
    '',
  )
}

/** Between digits, "*" isn't formatting: "2*3". */
function unescapeStars(line: string): string {
  if (!line.includes('\\*')) return line
  return line.replace(CODE_OR_STAR, (found) => (found === '\\*' ? '*' : found))
}

function removeFileLinks(line: string): string {
  return line.replace(CODE_OR_LINK, (found, _ticks, sign, label, address) => {
    if (address === undefined || !RELATIVE_PATH.test(address)) return found
    if (sign === '!') return label === '' || FILE_NAME.test(label) ? '' : `(Picture: ${label})`
    const isAlone = found === line.trim() && !NOTE_PATH.test(address)
    return isAlone && FILE_NAME.test(label) ? '' : label
  })
}
