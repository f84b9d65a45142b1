import { escapeBlockStart } from '../note-text/writing/lineStartEscapes'
import { withoutEscapes } from '../values/withoutEscapes'
import { FILE_NAME, NOTE_PATH, RELATIVE_PATH } from './toNoteMarkdown'

/** A link or a picture, also with parentheses in its address and a title after it: "[lease](files/lease (1).pdf "Lease")". */
const LINK = /(?<!\\)(!?)\[([^[\]]*)\]\(<?((?:[^()<>"]|\([^()<>"]*\))*)>?(?:"[^"]*")?\)/g
/**
 * Some editors write a picture's width and position as its caption, or after it: "![300](sun.png)",
 * "![Sun|center|300](sun.png)".
 */
const PICTURE_SETTING = /^(?:\d{1,3}%?|\d+x\d+|left|right|cent(?:er|re))?$/i
/** A style, such as "![Sun|#invert](sun.png)". Only after the "|", because "#1" can be a caption. */
const PICTURE_STYLE = /\|[ \t]*#[\w-]+[ \t]*(?=\||$)/g
const NOTE_NAME = /\.(?:mdx?|markdown|txt|html?)$/i
/** Wikis write links to other sites like those to their own pages: "[[https://a.example|guide]]". */
const WEB_ADDRESS = /^https?:\/\//i
/** Where a picture is shown: "sun.png#center". */
const PICTURE_POSITION = /(?<=\.(?:png|jpe?g|gif|webp|svg))#.*$/i
/** The start of a heading in a link by name. "C#" is a name. */
const HEADING_START = /#(?=.)/
/** A paragraph that a link leads to, such as "^1f3a9c". */
const PARAGRAPH_ID = /^\^[\w-]+$/
/** The start of a relative path, such as "../". */
const PARENT_FOLDERS = /^(?:\.{0,2}\/)+/
/** Names don't begin with a space, quotation mark or colon, but code does: "if [[ $a || $b ]]", "df[["a"]]", "[[:space:]]". */
const NAME_LINK = /(!?)\[\[(?![\s":])([^[\]|]+)(?:\|([^[\]]*))?\]\]/g
/** What stands before a link by name that begins a paragraph or list item. */
const BEFORE_FIRST_LINK = /^[ \t>]*(?:(?:[-*+]|\d{1,9}[.)])[ \t]+)*(?:\[[ xX]\][ \t]+)?(?=\[\[)/
/**
 * Some wikis write the text of a link first: "[[the city|travel.italy.rome]]". In others, the second part is the text, and
 * can look like this too: "[[Settings|settings.json]]". So both are kept. Doesn't match names such as "Node.js".
 */
const FILE_AFTER_TEXT = /^[a-z][\w-]*(?:\.[\w-]+)+(?:#.*)?$/
/** A link to a web address whose text is in brackets, as articles link their footnotes: "[[6]](https://a.example#6)". */
const FOOTNOTE_LINK = /\[\[([^[\]]+)\]\](?=\(<?(?:https?:|#)\S)/gi
/** The id that some programs add to the name of each file. */
const FILE_ID = / [\da-f]{32}(?=\.\w+$)/
/** The path that these programs write behind the name of a page in a property: "Client: Ana (../Ana%20<id>.md)". */
const PAGE_PATH = / \((?!https?:)\S*?%20[\da-f]{32}\.md\)/g
/** A link to an item by its id: "[Rome](((64297a39-f7ff-4ff6-9670-c0ab2cfbf079)))". */
const ITEM_LINK = /\[([^[\]]*)\]\(\(\([\da-f-]{36}\)\)\)/g

/**
 * Some wikis link to their pages like to files, but without an ending: "[the sea](By_the_sea)". A name with spaces only
 * counts if it is also the text, because "[sic](as he wrote it)" isn't a link.
 */
const PAGE_LINK =
  /(?<![\w\\!$)\]])\[([^[\]]+)\]\((?=\1\)|[^\s()]*\))(?=[^()]*\p{L})[\p{L}\p{N}][\p{L}\p{M}\p{N}_' -]{2,}\)/gu

/**
 * Notes that were written for a website have commands in addresses: "[Rome]({{< relref "rome.md" >}})",
 * "![Sea]({{ site.url }}/sea.png)". Captures the rest of the address.
 */
const COMMAND_IN_ADDRESS = /(?<=\]\()(?:\{[{%][^{}\n]*[%}]\}){1,2}(?=([^\s()]*)\))/g

/**
 * Writes links by name and links between items as plain text, and the names of linked files into the text. `words` is a
 * line without its code.
 */
export function normalizeLinks(words: string): string {
  const before = BEFORE_FIRST_LINK.exec(words)?.[0]
  if (before === undefined) return linksToText(words)
  // Otherwise, "[[+ Home]]" and "[[1995]]." would become list items.
  return before + escapeBlockStart(linksToText(words.slice(before.length)), { isFirst: true })
}

function linksToText(words: string): string {
  return (
    words
      .replace(PAGE_PATH, '')
      .replace(FOOTNOTE_LINK, '[\\[$1\\]]')
      .replace(NAME_LINK, nameLinkToText)
      // The second time, for names that contained a link: "[[Trip to [[Rome]]]]".
      .replace(NAME_LINK, nameLinkToText)
      .replace(ITEM_LINK, '$1')
      .replace(PAGE_LINK, '$1')
      .replace(COMMAND_IN_ADDRESS, (_command, rest) => (rest ? '.' : './note.md'))
      .replace(LINK, nameFile)
  )
}

/**
 * Some editors link notes and files by name: "[[Rome|the city]]", "[[Rome#Food]]", "![[sun.png|300]]". Links to files are
 * replaced later.
 */
function nameLinkToText(_link: string, sign: string, target: string, given = ''): string {
  const path = target.trim().replace(PICTURE_POSITION, '')
  const label = given.trim()
  if (WEB_ADDRESS.test(path)) return label ? `[${label}](<${path}>)` : path
  if (sign !== '!' || !FILE_NAME.test(path)) {
    return FILE_AFTER_TEXT.test(label) ? `${path} (${label})` : label || linkedHeading(path)
  }
  const caption = /^\d+$/.test(label) ? '' : withoutSettings(`|${label}`)
  return `![${caption || lastName(path)}](./file)`
}

/**
 * "Rome#Food" as "Rome › Food". Keeps the whole name of "[[TCP/IP]]", because names can contain slashes, and other editors
 * show even the folders of a note.
 */
function linkedHeading(path: string): string {
  const [note = '', ...headings] = path.split(HEADING_START)
  const name = note.replace(PARENT_FOLDERS, '')
  const names = [name, ...headings.filter((heading) => !PARAGRAPH_ID.test(heading))]
  return names.filter(Boolean).join(' › ')
}

const lastName = (path: string) => path.replace(/^.*\/(?=.)/, '')

const withoutSettings = (caption: string) =>
  caption
    .replace(PICTURE_STYLE, '')
    .split('|')
    .filter((part) => !PICTURE_SETTING.test(part.trim()))
    .join('|')

/** Puts a file's name into the text of its link, which is removed later: "the lease (File: lease-2019.pdf)". */
function nameFile(link: string, sign: string, label: string, address: string): string {
  const path = address.trim()
  const name = withoutEscapes(path.replace(/^.*\//, '')).replace(FILE_ID, '')
  const isFile = RELATIVE_PATH.test(path) && FILE_NAME.test(name) && !NOTE_NAME.test(name)
  if (sign) {
    const caption = withoutSettings(label)
    return isFile ? `![${caption || name}](./file)` : `![${caption}${link.slice(2 + label.length)}`
  }
  // Paths and headings can contain spaces and parentheses, which `toNoteMarkdown` doesn't expect.
  const isNote = path.startsWith('#') || (RELATIVE_PATH.test(path) && NOTE_PATH.test(path))
  if (label && isNote) return label
  if (!isFile || !label) return link
  if (FILE_NAME.test(label)) return `[${label}](./file)`
  return name.replace(FILE_NAME, '') === label ? `(File: ${name})` : `${label} (File: ${name})`
}
