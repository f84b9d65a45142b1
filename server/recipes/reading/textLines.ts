import { plainText } from '@fendles/core/note-text/plainText'
import type { PageBlock } from '../../links/linkReading'

export type TextLine = {
  text: string
  /** 1 for the largest heading; null for what may be one, but isn't marked so. */
  heading: number | null
  /** Has a dot, a box or a number before it. */
  isItem: boolean
  /** Belongs to the item above. */
  isIndented?: boolean
  /** The second of two within one item or row of a page. */
  isRest?: boolean
  /** Where it begins in the text. */
  at: number
}

// Posts have emoji before their lines, with or without a space.
const MARKS =
  /^[\s>]*(?:(#{1,6})\s+|((?:[-*+•▪◦‣·–—☐☑▢]|\(?\d{1,3}[.)])\s+(?:\[[ xX]?\]\s+)?|(?:\d\ufe0f?\u20e3|[▪▫◾◽■□●○✅✔☑➡👉🔸🔹]\ufe0f?)\s*))?(.*)$/u
/** Pages choose the size of a heading for its looks. */
export const PAGE_HEADING = 6
/** A paragraph that is all bold names what follows, and never a whole page. */
const BOLD_HEADING = 7
const MAX_NAME_LENGTH = 60
/** Some pages set a whole paragraph as a heading. */
const MAX_HEADING_LENGTH = 120
const MAX_LINE_LENGTH = 5000

/** The lines of a text. Empty ones stay, as they part what belongs together. */
export function linesOfText(text: string): TextLine[] {
  let at = 0
  return text.split('\n').map((line) => {
    const begins = at
    at += line.length + 1
    const [, hashes, item, words = ''] = MARKS.exec(line.slice(0, MAX_LINE_LENGTH)) ?? []
    const heading = hashes?.length ?? null
    const isIndented = /^(?:\t| {2})/.test(line)
    return { text: words.trim(), heading, isItem: item !== undefined, isIndented, at: begins }
  })
}

/** Of a note, without its markup. */
export function linesOfNote(content: string): TextLine[] {
  return linesOfText(content).map((line) => ({ ...line, text: plainText(line.text).trim() }))
}

export function linesOfPage(blocks: readonly PageBlock[]): TextLine[] {
  let isBoldList = false
  return blocks.flatMap(({ type, text: written, isBold, isRest }, at) => {
    // Where "2 eggs" is bold, the salt below it is too, and heads nothing.
    isBoldList = isBold === true && (isBoldList || /^[\d\p{No}]/u.test(written))
    // Some type the dots and numbers of their lists.
    const [, , mark = ''] = MARKS.exec(written.slice(0, MAX_LINE_LENGTH)) ?? []
    const isMarked = mark !== '' && (type !== 'heading' || !/\d/.test(mark))
    const text = isMarked ? written.slice(written.indexOf(mark) + mark.length).trim() : written
    const isItem = type === 'list_item' || isMarked
    // "250 g" can be bold above its food.
    const isName = isBold && !isBoldList && text.length <= MAX_NAME_LENGTH && !/[.!]$/.test(text)
    // "2" is only the number of a step.
    const isHeading = type === 'heading' && text.length <= MAX_HEADING_LENGTH && /\D/.test(text)
    const heading = isHeading ? PAGE_HEADING : isName ? BOLD_HEADING : null
    const line = { text, heading: isItem ? null : heading, isItem, isRest, at }
    const gap = { text: '', heading: null, isItem: false, at }
    return isItem ? [line] : [gap, line, gap]
  })
}
