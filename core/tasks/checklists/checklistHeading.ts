import { CLOSING_COLONS, cleanTaskName } from '../taskName'
import { type LineWords, type TextLine, trimmedWords } from './textLines'

export type ChecklistHeading = LineWords & { lineStart: number; lineEnd: number }

/**
 * A "block" heading, like "Shop:", applies only to the checklist right below it. A "section"
 * heading, like "# Shop", applies to all other checklists up to the next section heading.
 */
type HeadingStrength = 'section' | 'block'

const SECTION_OPENING = /^ {0,3}#{1,6}[ \t]+/
const CLOSING_HASHES = /(?<![ \t])[ \t]+#+[ \t]*$/
const BOLD_LINE = /^(\s*\*\*)(.+?)\*\*\s*(?::\s*)?$/
const LIST_ITEM = /^\s*(?:[-*•·+]|\d{1,3}[.)])\s/
const MAX_COLON_HEADING_LENGTH = 120

export function readHeading(
  line: TextLine,
): { heading: ChecklistHeading; strength: HeadingStrength } | null {
  const found = sectionHeading(line) ?? boldHeading(line) ?? colonHeading(line)
  if (!found || cleanTaskName(found.lineWords.words) === null) return null
  const heading = { lineStart: line.start, lineEnd: line.end, ...found.lineWords }
  return { heading, strength: found.strength }
}

type Found = { lineWords: LineWords; strength: HeadingStrength }

function sectionHeading({ start, text }: TextLine): Found | null {
  const opening = SECTION_OPENING.exec(text)?.[0]
  if (!opening) return null
  const headingText = text.slice(opening.length).replace(CLOSING_HASHES, '')
  return { lineWords: trimmedWords(headingText, start + opening.length), strength: 'section' }
}

function boldHeading({ start, text }: TextLine): Found | null {
  const [, opening, headingText] = BOLD_LINE.exec(text) ?? []
  if (opening === undefined || headingText === undefined) return null
  return { lineWords: trimmedWords(headingText, start + opening.length), strength: 'block' }
}

function colonHeading({ start, text }: TextLine): Found | null {
  const line = text.trimEnd()
  if (!line.endsWith(':') || LIST_ITEM.test(text)) return null
  const lineWords = trimmedWords(line.replace(CLOSING_COLONS, ''), start)
  const fits = lineWords.words !== '' && lineWords.words.length <= MAX_COLON_HEADING_LENGTH
  return fits ? { lineWords, strength: 'block' } : null
}
