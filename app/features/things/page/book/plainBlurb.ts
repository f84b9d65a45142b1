/** A line of dashes, which separates a book's description from notes about its editions. */
const RULE = /^[ \t]*-{3,}[ \t]*$/m
const LINK_TARGET = /^[ \t]*\[[^\]\n]*\]:[ \t]*\S+.*$/gm
const CITATION = /\(\s*\[source\]\s*\[[^\]\n]*\]\s*\)/gi
const LINK_BY_NAME = /\[([^\]\n]*)\][ \t]*\[[^\]\n]*\]/g
const LINK = /\[([^\]\n]*)\]\([^()\s]*\)/g
const BOLD = /(\*\*|__)(.+?)\1/g

/** Removes the Markdown that book catalogues use. */
export function plainBlurb(text: string): string | null {
  const [description = ''] = text.replace(/\r\n?/g, '\n').split(RULE)
  const plain = description
    .replace(LINK_TARGET, '')
    .replace(CITATION, '')
    .replace(LINK_BY_NAME, '$1')
    .replace(LINK, '$1')
    .replace(BOLD, '$2')
  const paragraphs = plain.split(/\n[ \t]*\n/).map(inOneLine)
  return paragraphs.filter((paragraph) => paragraph !== '').join('\n\n') || null
}

function inOneLine(paragraph: string): string {
  return paragraph
    .split('\n')
    .map((line) => line.trim())
    .join(' ')
    .replace(/[ \t]{2,}/g, ' ')
    .replace(/ +([.,;:!?])/g, '$1')
    .trim()
}
