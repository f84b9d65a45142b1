import { subscriptText, superscriptText } from '../values/superscriptText'
import { changeWords } from './outsideCode'

/** The markers that notes use instead of HTML tags. Tags without one are removed. */
const MARKERS: Record<string, string> = {
  u: '++',
  ins: '++',
  mark: '==',
  b: '**',
  strong: '**',
  i: '*',
  em: '*',
  s: '~~',
  del: '~~',
  strike: '~~',
  big: '',
  code: '`',
  tt: '`',
  font: '',
  kbd: '',
  label: '',
  small: '',
  span: '',
}
const NAMES = Object.keys(MARKERS).join('|')
/** What a line begins with if it was one of these blocks. Others become plain lines. */
const LINE_MARKERS: Record<string, string> = {
  h1: '# ',
  h2: '## ',
  h3: '### ',
  h4: '#### ',
  h5: '##### ',
  h6: '###### ',
  li: '- ',
}
const BLOCK_NAMES = [
  ...Object.keys(LINE_MARKERS),
  'article|aside|blockquote|center|dd|details|div|dl|dt|figcaption|figure|footer|header|ol|p|section|summary|ul',
].join('|')

// No pattern matches a "<" inside a tag, which avoids quadratic time.
const START = '(?<!\\\\)<'
// Apart from "<details open>", names without a value only count next to one with a value. "<p or q>" isn't a tag.
const ATTRIBUTES = `(?=\\s*(?:open\\s*)?/?>|[^<>]*=)((?:\\s+[\\w:-]+(?:=(?:"[^"<>]*"|'[^'<>]*'|[^\\s"'<>]+))?)*)\\s*/?>`
const TAG = new RegExp(`${START}(/?)(${NAMES})${ATTRIBUTES}`, 'gi')
const SPACE_AFTER_START = new RegExp(`(${START}(?:${NAMES})>)([ \\t]+)`, 'gi')
const SPACE_BEFORE_END = new RegExp(`(?<![ \\t])([ \\t]+)(</(?:${NAMES})>)`, 'gi')
const EMPTY_PAIR = new RegExp(`${START}(${NAMES})></\\1>`, 'gi')
const IMAGE = new RegExp(`${START}img${ATTRIBUTES}`, 'gi')
const LINK = new RegExp(`${START}a${ATTRIBUTES}([^<>]*)</a>`, 'gi')
const RAISED_OR_LOWERED = new RegExp(`${START}(sup|sub)>([^<>]*)</\\1>`, 'gi')
const BLOCK = `${START}(/?)(${BLOCK_NAMES})${ATTRIBUTES}`
const BLOCK_TAG = new RegExp(BLOCK, 'gi')
const BLOCK_TAGS = new RegExp(`(?:${BLOCK}[ \\t]*)+`, 'gi')
const INDENTED_BLOCK = new RegExp(`^[ \\t]+(?=${BLOCK})`, 'i')
/** Browsers read "</br>" as a line break too. */
const BREAK = /(?<!\\)<\/?br\s*\/?>/gi
const BREAK_AT_END = /(?<!\\)<\/?br\s*\/?>\s*$/i

const RULE = /^\s*<hr[^<>]*>\s*$/i
const TABLE_ROW = /^\s*\|/
/** What comes before the words of a list item, heading or quote. */
const LINE_START = /^[\s>]*((?:[-*+]|\d{1,9}[.)]|#{1,6})[ \t]+(?:\[[ x]\][ \t]+)?)?/i

/**
 * Writes HTML formatting as Markdown, because notes show tags as typed. Formatting that isn't paired on its line, and
 * blocks in the middle of a sentence, are ordinary text and stay.
 */
export function tagsToMarkdown(line: string): string {
  if (!line.includes('<')) return line
  return changeWords(line, (words) =>
    TABLE_ROW.test(words)
      ? words.split('|').map(cellToMarkdown).join('|')
      : withoutTags(words).split('\n').map(withLineBreaks).join('\n'),
  )
}

/** Cells have no lines of their own, so they keep line breaks as tags. */
export function cellToMarkdown(cell: string): string {
  return withoutTags(cell).replace(/\n/g, '<br>').replace(BREAK, '<br>')
}

function withoutTags(words: string): string {
  const marked = withMarkers(withPlainScripts(imagesToMarkdown(words)))
  // Superscript can contain subscript, formatting or a link, which had to be replaced first.
  return withoutBlocks(withPlainScripts(marked.replace(LINK, wordLink)))
}

export const imagesToMarkdown = (words: string) => words.replace(IMAGE, imageLink)

function imageLink(_tag: string, attributes: string): string {
  const caption = attribute(attributes, 'alt') || attribute(attributes, 'caption')
  const address = addressIn(attributes, 'src')
  return address ? `![${caption}](${address})` : caption
}

function wordLink(_tags: string, attributes: string, words: string): string {
  const address = addressIn(attributes, 'href')
  return address && words.trim() ? `[${words}](${address})` : words
}

export function addressIn(attributes: string, name: string): string {
  const escaped = (character: string) => `%${character.charCodeAt(0).toString(16)}`
  return attribute(attributes, name).replace(/[\s()]/g, escaped)
}

export function attribute(attributes: string, name: string): string {
  const [, value = ''] = new RegExp(`\\s${name}=("[^"]*"|'[^']*'|\\S+)`, 'i').exec(attributes) ?? []
  return value.replace(/^(["'])(.*)\1$/, '$2')
}

function withPlainScripts(text: string): string {
  return text.replace(RAISED_OR_LOWERED, (found, tag, script, offset) => {
    const end = offset + found.length
    const neighbours = {
      before: text.slice(Math.max(0, offset - 10), offset),
      after: text.slice(end, end + 10),
    }
    return /^sup$/i.test(tag)
      ? superscriptText(script, neighbours)
      : subscriptText(script, neighbours)
  })
}

function withMarkers(text: string): string {
  const open: Record<string, number> = {}
  for (const [, end, name = ''] of text.matchAll(TAG)) {
    const tag = name.toLowerCase()
    open[tag] = (open[tag] ?? 0) + (end ? -1 : 1)
  }
  const arePaired = Object.values(open).every((count) => count === 0)
  return (arePaired ? withoutSpacesInside(text) : text).replace(
    TAG,
    (found, _end, name, attributes) => {
      const tag = name.toLowerCase()
      if (open[tag] !== 0) return found
      const [, color] = /^ class="(green|pink|blue)"$/.exec(attributes) ?? []
      return (MARKERS[tag] ?? found) + (color && tag === 'mark' ? `{${color}}` : '')
    },
  )
}

/** Markers only count directly next to a word: "**Mr Hill** ", not "**Mr Hill **". */
function withoutSpacesInside(text: string): string {
  return text
    .replace(SPACE_AFTER_START, '$2$1')
    .replace(SPACE_BEFORE_END, '$2$1')
    .replace(EMPTY_PAIR, '')
}

/** Each block gets its own line. */
function withoutBlocks(line: string): string {
  const text = line.replace(INDENTED_BLOCK, '')
  const start = LINE_START.exec(text)?.[0].length ?? 0
  const found = [...text.matchAll(BLOCK_TAGS)]
  const isAtEdge = ({ index, 0: tags }: RegExpExecArray) =>
    index === start || index + tags.length === text.length
  if (!found.some(isAtEdge)) return text
  return text.replace(BLOCK_TAGS, (tags, _end, _name, _attributes, offset) => {
    const names = [...tags.matchAll(BLOCK_TAG)].map(
      ([, end, name = '']) => end + name.toLowerCase(),
    )
    const marker = names.map((name) => LINE_MARKERS[name] ?? '').join('')
    if (offset === start || offset + tags.length === text.length) return marker
    const isItemOrHeading = names.some((name) => name.replace('/', '') in LINE_MARKERS)
    return isItemOrHeading ? `\n${marker}` : '<br>'
  })
}

function withLineBreaks(line: string): string {
  // "---" would turn the line above into a heading.
  if (RULE.test(line)) return '***'
  const [start = '', marker] = LINE_START.exec(line) ?? []
  // List items and headings can't contain line breaks.
  return line.replace(BREAK_AT_END, '').replace(BREAK, marker ? ' ' : `\n${start}`)
}
