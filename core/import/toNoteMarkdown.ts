import { maskFormulas } from '../note-text/lexing/formulas'
import { textFromElsewhere } from '../note-text/textFromElsewhere'
import { elementsToMarkdown } from './elementsToMarkdown'
import { CODE, changeOutsideCode } from './outsideCode'
import { tablesToMarkdown } from './tablesToMarkdown'
import { tagsToMarkdown } from './tagsToMarkdown'

// Each pattern begins with a character that can't occur inside it, which avoids quadratic time.
const LABEL = '(?<!\\\\)\\[((?:\\\\.|[^\\\\[\\]])*)\\]'
const ADDRESS = '(<[^<>]*>|[^\\s()<>]*)(?:[ \\t]+"[^"]*")?'
const CODE_OR_LINK = new RegExp(`${CODE}|(!?)${LABEL}\\(${ADDRESS}\\)`, 'g')
const CODE_OR_STAR = new RegExp(`${CODE}|(?<=\\d)\\\\\\*(?=\\d)`, 'g')

/** The start of a web address without "https://", such as "example.de". Doesn't match file names such as "notes.md". */
const SITE =
  '(?:[a-z\\d-]+\\.)+(?:com|org|net|edu|gov|info|app|dev|(?!md|js|ts|py|gz)[a-z]{2})(?![\\w.-])'
export const RELATIVE_PATH = new RegExp(
  `^(?!<?(?:(?!file:)[a-z][a-z\\d+.-]*:|//|https?//|www\\.|${SITE})|.*https?://)<?(?:#|\\.{0,2}/|[^./]+/|.*\\.[a-z\\d]{2,5}(?:#.*)?>?$)`,
  'i',
)
export const FILE_NAME = /\.[a-z][a-z\d]{1,4}$/i
const PICTURE_NAME = /\.(?:png|jpe?g|gif|webp|avif|hei[cf]|svg|bmp|tiff?)$/i
export const NOTE_PATH = /\.mdx?(?:#.*)?>?$/i

/** Text directly below a list would belong to its last item. */
const LIST_END = /(?<=<\/(?:li|[ou]l)>\s*)<\/[ou]l>(?!\s*<(?:\/|li))\n*/gi
/** Stands for a line that contained nothing but a picture or HTML tags. */
const REMOVED = '\0'
/** Removed lines next to empty ones. They would leave large gaps. */
const REMOVED_LINES = /(?<=^|\n\n)(?:\0\n\n?)+|\0\n(?=[\n\0])/g
/** Bold text, possibly on several lines of a paragraph. The "**" after code ends bold text: "**`a`**". */
const BOLD = /(?<![\w*`])\*\*(?=\S)(?:(?!\n[ \t]*(?:[\n>|#+-]|\d+[.)]))[^*`])+(?<=\S)\*\*(?!\w)/g
/**
 * Italic text, possibly on several lines of a paragraph. Must stand alone between its marks, because "*" and "_" are also
 * part of names, formulas and footnotes.
 */
const ITALICS =
  /(?<=^|[\s("'“‘])([*_])(?=["'“‘(]?[\p{L}\p{N}])(?:(?!\1|\n[ \t]*(?:[\n>|#+-]|\d+[.)]))[^`])+(?<=[^\s\\])\1(?=[\s.,;:!?)"'”’…]|$)/gmu
/** With the indentation of the next line, which may be in a list item. */
const LINE_END = / *(\n[ \t]*)/g

/** Links to files and notes in the library. An export replaces them with relative paths. */
const OWN_ADDRESS = /\]\(fendles:\/\/(note\/)?[^\s()]+\)/g
/** An export escapes these. */
const TYPED_TAG = /(?<!\\)<(?=[a-z/!])/gi

/**
 * Converts Markdown from other editors and from our own export to the form used in notes: removes the two spaces at
 * line ends, writes HTML formatting as Markdown, and replaces links to local files, which would lead nowhere, with their names.
 */
export function toNoteMarkdown(text: string): string {
  return changeOutsideCode(text, (part) => {
    const elements = elementsToMarkdown(tablesToMarkdown(part))
    const lines = elements.replace(LIST_END, '</ul>\n\n').split('\n')
    const converted = lines.map((line) => convertLine(line) || (line && REMOVED)).join('\n')
    return (
      converted
        .replace(REMOVED_LINES, '')
        .replaceAll(REMOVED, '')
        // In notes, formatting can't continue on the next line.
        .replace(BOLD, (bold) => bold.replace(LINE_END, '**$1**'))
    )
  })
}

/**
 * Ends italic text at each line, and continues it on the next. Must not be used for plain text and exported notes, in
 * which a person may have typed the "*" as a sign.
 */
export function splitItalics(text: string): string {
  return changeOutsideCode(text, (part) =>
    part.replace(ITALICS, (italics, mark) => italics.replace(LINE_END, `${mark}$1${mark}`)),
  )
}

/** Changes links to files and notes, and HTML that a person typed, like exporting a note and importing it again. */
export function textAfterReimport(content: string): string {
  const text = textFromElsewhere(content)
  if (!text.includes('fendles://')) return text
  const exported = text
    .replace(OWN_ADDRESS, (_link, isNote) => (isNote ? '](./note.md)' : '](./file)'))
    .replace(TYPED_TAG, '\\<')
  return toNoteMarkdown(exported)
}

function convertLine(line: string): string {
  const text = tagsToMarkdown(line)
  // The second time, for pictures that were links to larger ones.
  const linked = text.includes('](') ? removeFileLinks(removeFileLinks(text)) : text
  return unescapeStars(linked).replace(/(?<! ) {2,}$/, '')
}

/** Between digits, "*" isn't formatting: "2*3". */
function unescapeStars(line: string): string {
  if (!line.includes('\\*')) return line
  return line.replace(CODE_OR_STAR, (found) => (found === '\\*' ? '*' : found))
}

/** Keeps the names of files and pictures, so that the person can find and add them. */
function removeFileLinks(line: string): string {
  const masked = maskFormulas(line)
  return line.replace(CODE_OR_LINK, (found, _ticks, sign, label, address, at) => {
    if (address === undefined || !RELATIVE_PATH.test(address)) return found
    // In a formula, "[a + b](0.5)" is a product.
    if (masked[at] !== found[0]) return found
    const isFileAlone = found === line.trim() && !NOTE_PATH.test(address) && FILE_NAME.test(label)
    if (label === '' || !(sign === '!' || isFileAlone)) return label
    const isFile = FILE_NAME.test(label) && !PICTURE_NAME.test(label)
    return `(${isFile ? 'File' : 'Picture'}: ${label})`
  })
}
