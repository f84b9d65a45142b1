import * as fc from 'fast-check'

const SNIPPETS = [
  ...['*', '**', '_', '~~', '`', '``', '[', ']', '](a)', '!', '<', '>', '\\', '|', '#', '"'],
  ...['++', '==', '=={green}', '{yellow}', '&#32;', '&amp;', '<br>', '<em>', '</em>', '<div>'],
  ...[' ', '  ', '\t', '\n', '\n', '\n\n', '\r\n', '- ', '- [ ] ', '1. ', '3) ', '> ', '    '],
  ...['```', '~~~', '---', '===', '| a | b |\n| - | - |\n', '[a]: b', 'www.a.bc', 'a@b.cd'],
  ...['word', 'b c', '7', 'https://a.bc/d_e', '👩‍👧', 'e\u0301', 'שלום', '\u202e'],
  ...['\u00a0', '\u2003', '\ud83d', '\0'],
]

/** Texts for tests: bits of Markdown and of other scripts in any order. */
export const snippet = fc.constantFrom(...SNIPPETS)
export const typedText = fc.array(snippet, { maxLength: 16 }).map((parts) => parts.join(''))
export const typedLine = typedText.map((text) => text.replace(/[\r\n]+/g, ' '))
