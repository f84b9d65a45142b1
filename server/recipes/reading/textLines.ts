import { plainText } from '@fendles/core/note-text/plainText'
import { cellsOfRow } from '@fendles/core/note-text/reading/tableRows'
import { decodeReferences } from '@fendles/core/values/decodeReferences'
import type { PageBlock } from '../../links/linkReading'

export type TextLine = {
  text: string
  /** 1 for the largest heading. Null for a line that isn't marked as a heading. */
  heading: number | null
  /** Whether a bullet, checkbox or number precedes the line. */
  isItem: boolean
  /** Whether a web page emphasizes the line, as it does with the name of a part in a list. */
  isName?: boolean
  /** What a person typed before this item. Unknown on web pages. */
  mark?: 'bullet' | 'number'
  /**
   * Whether the line begins with a tab or two spaces. It then belongs to the item above, if there is one. Unknown on web
   * pages.
   */
  isIndented?: boolean
  /** The second of two lines within one list item or table row of a page. */
  isRest?: boolean
  /** The line's offset in the text, or on a web page the index of its block. */
  at: number
}

export const plainLine = (text: string, at = 0) => ({ text, heading: null, isItem: false, at })

/** Whether the line is from a person's own text or a file. Web pages have buttons and advertisements between their lines. */
export const isTyped = ({ isIndented }: TextLine) => isIndented !== undefined

/** Whether somebody typed this as a remark: "(Mom uses half the sugar!)", "Note: freezes well" */
export const isRemark = (line: TextLine) =>
  isTyped(line) && !line.isItem && /^(?:\(.*\)\.?|notes?:\s.*)$/i.test(line.text)

// The "#" of a heading, or a bullet or number before a line. People also type "#Soup" and "-2 eggs", without a space.
// Posts use emoji as bullets.
const MARKS =
  /^[\s>]*(?:(#{1,6})(?=\s|\p{Lu}[^#]*$)\s*|((?:(?:[-*+•▪◦‣·–—]|\(?\d{1,3}[.)])\s+|(?:[-•·–]|\*(?=[^*]+$))(?=[\p{L}\p{N}]))(?:\[[ xX]?\]\s+)?|(?:\d\ufe0f?\u20e3|[▪▫◾◽■□▢●○✅✔☐☑➡👉🔸🔹]\ufe0f?)\s*))?(.*)$/u
/** Letters of icon fonts. Text copied from a page contains its buttons. */
const ICON = /\p{Co}/gu
/** Precedes each message copied from a chat: "[12/03/24, 18:42] Ada: " or "12.03.24, 18:42 - Ada: " */
const SENDER =
  /^\[?\d{1,4}[./-]\d{1,2}[./-]\d{1,4},? \d{1,2}:\d\d(?::\d\d)?(?:\s[ap]m)?(?:\]| -) [^:]{1,40}: /i
/** A line of dashes below a heading, between two sections, or above the signature of a mail. Also a bullet without text. */
const UNDERLINE = /^[\s>]*([-=_*~─━═•])(?:\s?\1)*\s*$/
/** All headings of web pages get this level, because pages choose levels for their looks. */
export const PAGE_HEADING = 6
/** The lowest level, for short bold paragraphs. They can be the heading of a section, but not of a whole page. */
const BOLD_HEADING = 7
const MAX_NAME_LENGTH = 60
/** Some pages format whole paragraphs as headings. */
const MAX_HEADING_LENGTH = 120
const MAX_LINE_LENGTH = 5000

/** Keeps empty lines, because they separate sections. */
export function linesOfText(text: string): TextLine[] {
  let at = 0
  return text.split('\n').map((line) => {
    const begins = at
    at += line.length + 1
    // In notes, a space before a bullet is written as "&#32;". Copied Markdown can contain "&frac12; cup".
    const decoded = decodeReferences(line.slice(0, MAX_LINE_LENGTH)).replaceAll('\n', ' ')
    const visible = decoded.replace(SENDER, '').replace(ICON, '')
    const [, hashes, item, words = ''] = UNDERLINE.test(line) ? [] : (MARKS.exec(visible) ?? [])
    const heading = hashes?.length ?? null
    const isIndented = /^(?:\t| {2})/.test(line)
    const isItem = item !== undefined
    const kind = /\d/.test(item ?? '') ? 'number' : 'bullet'
    const mark = isItem ? kind : undefined
    return { text: words.trim(), heading, isItem, mark, isIndented, at: begins }
  })
}

/** A picture in text copied from a page, "[A bowl of soup](https://page.test/soup.jpg)", or in an imported note */
const PICTURE =
  /^(?:\[[^\]]*\]\([^\s()]+\.(?:png|jpe?g|gif|webp|avif)(?:\?[^\s()]*)?\)|\(Picture: [^()]*\))$/i

export function linesOfNote(content: string): TextLine[] {
  return linesOfText(content).map((line) => {
    // The description of a picture, such as "ingredients: soy sauce, …", isn't part of the text.
    if (PICTURE.test(line.text)) return { ...line, text: '' }
    const text = line.text.startsWith('|') ? textOfTableRow(line.text) : line.text
    return { ...line, text: plainText(text).trim() }
  })
}

/** "| 2 | eggs |" becomes "2 eggs". Empty for the row of dashes below the header. */
const textOfTableRow = (row: string) =>
  cellsOfRow(row)
    .cells.map((cell) => cell.trim())
    .filter((cell) => /[^\s:-]/.test(cell))
    .join(' ')

export function linesOfPage(blocks: readonly PageBlock[]): TextLine[] {
  let isBoldList = false
  return blocks.flatMap(({ type, text: written, isBold, isRest }, index) => {
    // If "2 eggs" is bold, then the bold "Salt" below it is another ingredient and not a heading.
    isBoldList = isBold === true && (isBoldList || /^[\d\p{No}]/u.test(written))
    // Some pages write the bullets and numbers of lists as text.
    const [, , mark = ''] = MARKS.exec(written.slice(0, MAX_LINE_LENGTH)) ?? []
    // "*Optional" is a footnote.
    const isMarked = /\s$|[^-*•·–]/.test(mark) && (type !== 'heading' || !/\d/.test(mark))
    const text = isMarked ? written.slice(written.indexOf(mark) + mark.length).trim() : written
    const isItem = type === 'list_item' || isMarked
    const isName = isBold && !isBoldList && text.length <= MAX_NAME_LENGTH && !/[.!]$/.test(text)
    // "2" is just a step number, not a heading.
    const isHeading = type === 'heading' && text.length <= MAX_HEADING_LENGTH && /\D/.test(text)
    const heading = isHeading ? PAGE_HEADING : isName ? BOLD_HEADING : null
    const line = { text, heading: isItem ? null : heading, isItem, isName, isRest, at: index }
    const gap = { text: '', heading: null, isItem: false, at: index }
    return isItem ? [line] : [gap, line, gap]
  })
}
