import type { Tree } from '@lezer/common'
import { type MarkdownConfig, parser, Table } from '@lezer/markdown'
import { signsIn } from '../typedStarts'

/** Disables the parser's rules for text within a line. Notes use different rules there. */
const WITHOUT_INLINE_RULES: MarkdownConfig = {
  remove: [
    'Escape',
    'Entity',
    'InlineCode',
    'HTMLTag',
    'Autolink',
    'Emphasis',
    'HardBreak',
    'Link',
    'Image',
    'LinkEnd',
  ],
}

const EMPTY_ITEM = /^[ \t]*(?:-|(?:[-+*]|\d{1,9}[.)])[ \t]+(?:\[[ xX]?\]?[ \t]*)?)$/

const NOT_FIRST = /^[ \t]*(?!1[.)])\d/

/**
 * Recognizes list items that have no text yet. Directly below text, Markdown would read "- " as an underline that makes
 * the text a heading, and "1. " as more text. "24. " stays text there, as it is once something follows it. A line that
 * looks different with its first letter would make a keyboard that composes the letter repeat it.
 */
const EMPTY_ITEMS: MarkdownConfig = {
  parseBlock: [
    {
      name: 'BegunItem',
      endLeaf({ depth }, line) {
        const text = line.text.slice(line.basePos)
        return EMPTY_ITEM.test(text) && (depth > 1 || !NOT_FIRST.test(text))
      },
    },
  ],
}

const NUMBERED_ITEM = /^ {0,3}\d{1,9}[.)][ \t]+\S/

/**
 * Lets a numbered list begin with any number directly below a list item or quote. Directly below a
 * paragraph, it must begin with 1.
 */
const NUMBERED_LISTS: MarkdownConfig = {
  parseBlock: [
    {
      name: 'NumberedItem',
      endLeaf: (context, line) =>
        context.depth > 1 && line.basePos === 0 && NUMBERED_ITEM.test(line.text),
    },
  ],
}

const blockParser = parser.configure([WITHOUT_INLINE_RULES, Table, EMPTY_ITEMS, NUMBERED_LISTS])

/**
 * Finds the blocks of a text with their positions, which `lexBlocks` doesn't. The editor uses it too. Texts with deep
 * nesting take minutes, so texts from other people need a limit.
 */
export function parseBlocks(text: string): Tree {
  // The parser would take the minus in "- 5 °C" for a bullet, so it gets a letter instead of each such sign.
  const signs = signsIn(text)
  const between = [-1, ...signs].map((at, index) => text.slice(at + 1, signs[index]))
  return blockParser.parse(between.join('x'))
}
