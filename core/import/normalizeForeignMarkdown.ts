import { addMissingDashes } from '../note-text/typedStarts'
import { wellFormed } from '../text-merge/wellFormed'
import { decodeReferences } from '../values/decodeReferences'
import { startWithCapital } from '../values/startWithCapital'
import { SCRIPTS_FORMATTED_INSIDE_WORDS } from '../values/unspacedScripts'
import { latexInDollars } from './latexInDollars'
import { normalizeLinks } from './normalizeLinks'
import { changeLines, changeOutsideCode, changeWords, unquoteCode } from './outsideCode'
import { imagesToMarkdown } from './tagsToMarkdown'
import { widenTables } from './widenTables'

const PICTURE_DEFINITION = /^\[([^[\]]+)\]: <data:image\/[^<>]*>\n*/gm
const NAMED_PICTURE = /!\[([^[\]]*)\]\[([^[\]]+)\]/g
/** The data of drawings can contain spaces and pairs of parentheses. */
const PICTURE_DATA = /(\]\(|\ssrc=")data:image\/(?:[^\s()"]+|\([^()"\n]*\)| (?!"))*/g

const LINK_DEFINITION =
  /^ {0,3}\[([^[\]^][^[\]]*)\]: <?((?:https?:\/\/|\.{1,2}\/)[^\s<>]+)>?(?: "[^"\n]*")?(?:\n|$)/gm
/**
 * Some editors list the notes that are linked by name at the end, for other programs: `[rome]: travel/rome "Rome"`,
 * possibly between `[//begin]: # "…"` and `[//end]: # "…"`.
 */
const GENERATED_DEFINITION =
  /^\[(?:\/\/(?:begin|end)\]: #|([^[\]/\n]{1,200})\]: <?(?:[^\s:]*\/)?(?:\1|[\w.-]*%[\w.%-]+)(?:\.md)?>?) "[^\n]*"[ \t]*(?:\n|$)/gim
const LINK_REFERENCE = /\[([^[\]]+)\]\[([^[\]]*)\]/g
/** A picture that is a link, whose own address is already in the text: "[![Build](<https://…>)][build]". */
const PICTURE_REFERENCE = /\[(!\[[^[\]]*\]\([^()]*\))\]\[([^[\]]+)\]/g

const EMPTY_PARAGRAPH = /(?<=(?:^|\n)\n)(?:(?:&nbsp;|<\/?br ?\/?>)[ \t]*)+\n\n/gi
const INDENTATION = /^(?:&nbsp;)+/
/** Characters that could be read as Markdown. */
const MARKDOWN_SIGN = /[\\`*_~[\]<|]/
/** Characters that begin a list, heading or quote, or turn the line above into a heading. */
const LINE_START_SIGN = /[+=#>-]/

/**
 * The first line of a link's text, if the text continues on the next line. In notes, links can't, so the two lines are
 * joined. Word processors write the description of a picture in two paragraphs.
 */
const LINK_LINE_BREAK = /(?<!\\)(\[[^[\]\n]+)\n\n?[ \t>]*(?=[^\s[\]][^[\]\n]*\][([{])/g
/** Documents converted from word processors write formatting as "[sea]{.underline}". */
const CLASSED_TEXT = /\[([^[\]]+)\]\{\.([a-z]+)\}/g
const CLASS_MARKERS = new Map([
  ['underline', '++'],
  ['mark', '=='],
])
/** Such documents also name each heading: "## Sea {#sea}". */
const HEADING_NAME = /^(#{1,6} .*\S)[ \t]+\{[#.][^{}]*\}$/
/**
 * A link around a picture or heading, each in a paragraph of its own, as in saved web pages. In notes, a link has to be on
 * one line.
 */
const LINK_IN_PARAGRAPHS = /(?<!\\)\[\n\n?(#{1,6} )?(\S[^\n]*)\n\n?\](?=\()/g
/** Editors that can link to paragraphs write the paragraph's id behind it, and don't show it: "^1f3a9c", "^rw227940". */
const PARAGRAPH_ID_AT_END = /(?:^|[ \t])\^(?:[\da-f]{6}|[a-z]{3,}-\d+|[a-z]{2,}\d{5,})[ \t]*$/
/** The first line of a coloured box, such as "> [!warning]- Hot surface". Without a title, its kind is the title. */
const BOX_KIND = /^([ \t]*(?:> ?)+)\[!(\w+)\][+-]?[ \t]*(.*)/
/** Other editors write a box between two such lines: "::: warning Hot surface" and ":::". */
const BOX_START = /^([ \t]*):{3,5}[ \t]*([a-z]+)(?:[ \t]+(\S.*))?$/gim
const BOX_END = /^[ \t]*:{3,5}[ \t]*(?:\n|$)/gm
/** A picture in notes that were written for a website: `{{< figure src="sea.png" caption="Sea" >}}`. */
const FIGURE = /\{\{<[ \t]*figure([ \t][^{}<>]*)>\}\}/g
/** The size of the picture before it: "{:width 300}", or "{width="3in"}", possibly on two lines. */
const PICTURE_SIZE = /(?<=\))\{:?(?:width|height)[ =][^{}]*\}/g
/**
 * Settings of the picture or file before it, and the numbers by which programs find a flashcard: "<!--ID: 1633762800-->".
 * Comments that a person wrote are kept.
 */
const SETTINGS = / ?<!-- ?(?:\{[^{}]*\} ?|[A-Z]+:[ \d!,.:-]+)?-->/g
/**
 * Outliners write under an item that it is folded up or numbered, the id by which others refer to it, and when it is due
 * as a flashcard.
 */
const ITEM_SETTING =
  '(?:collapsed:: true|id:: [\\da-f-]{36}|card-[a-z-]+::.*|logseq\\.order-list-type::.*)'
/** With the rest of the line. If it is the item's first line, the item continues on the next one. */
const ITEM_SETTING_LINE = new RegExp(
  `^(?:([ \\t]*- )${ITEM_SETTING}\\n[ \\t]*(?![-\\s])|[ \\t]*${ITEM_SETTING}(?:\\n|$))`,
  'gm',
)
/** The times at which a task was worked on. Outliners don't show them. */
const TIME_LOG = /^[ \t]*:LOGBOOK:\n(?:[ \t]*CLOCK: .*\n)*[ \t]*:END:[ \t]*(?:\n|$)/gm
/** An empty item above another one. Outliners leave many of them, and notes would show each as a "-". */
const EMPTY_ITEM = /^([ \t]*)-[ \t]*\n(?!\1[ \t])(?=[ \t]*-(?:[ \t]|$))/gm
/** Bold text on one line, and the space after it. */
const BOLD = /(?<![\\\w*])\*\*([^*\n]+)\*\*(?!\*)[ \t]*/g
/** Some outliners highlight text with "^^". */
const CARET_HIGHLIGHT = /\^\^(?=[^\s^])([^^]*[^\s^])\^\^/g
/**
 * The end of a part that an editor generates, such as a table of contents: "<!-- /TOC -->". It starts with
 * "<!-- TOC -->".
 */
const GENERATED_END = /^<!-- \/([\w-]+) -->$/gm
/** With the line break after it, and with the empty line after it if there is also one before it. */
const GENERATED_MARKER = /^<!-- \/?([\w-]+) -->(?:\n|$)(?:(?<=\n\n.*\n)\n)?/gm

/**
 * A heading above a list that is indented by a tab. Outliners mean an item by it, and leave out its marker. Without the
 * marker, the list would be code.
 */
const HEADING_OF_ITEM = /^(?=#{1,6}[ \t].*\n+\t[-*+] )/gm

/** An empty list item below text. Without an empty line between them, the "-" would turn the text into a heading. */
const TEXT_ABOVE_ITEM = /^(?!(?:[-*+]|\d+[.)])[ \t]|[#>|])\S.*\n(?=-[ \t]*$)/gm

/**
 * A line directly below other text, with a row of "---" or "===" below it. Only that line is the heading, but Markdown
 * would make one of the whole paragraph.
 */
const HEADING_BELOW_TEXT = /(?<=\S.*\n)^(\S.*)\n(-+|=+)(?=[ \t]*$)/gm

/** Outliners write the checkbox of a task as a word: "- TODO Call Ana", "- {{[[TODO]]}} Call Ana". */
const TASK_WORD = /^([ \t]*[-*] )(?:\{\{)?(?:TODO|DOING|(DONE))(?:\}\})?[ \t]+(?=\S)/

/** Outliners write the properties of an item or note with two colons: "author:: Ana". */
const PROPERTY_NAME = /^([ \t]*(?:- )?\p{L}[\p{L}\d_-]*)::(?=[ \t]|$)/u

/** Several spaces after the marker of a list item: "-   Eggs", "1.  [ ]  Pack". In notes, they would be part of its text. */
const WIDE_MARKER = /^([ \t>]*(?:[-*+]|\d{1,9}[.)]) ) {0,3}(?:(\[[ x]\] ) *)?(?=\S)/i

/**
 * A table row directly above a line without cells. Many editors show that line as a paragraph, but in notes, it would be
 * the table's last row. If the table goes on below, the line is a caption, which saved web pages have there.
 */
const ROW_ABOVE_TEXT =
  /^([ \t>]*)\|.*\|[ \t]*\n(?=\1[^|\s][^|\n]*$(?!\n\1\|.*$(?!\n\1\|[ :|-]+$)))/gm

/**
 * The "++" of "C++中". Chinese has no word boundary after the "C", so notes would underline the text up to the next "C++".
 * Doesn't match in web addresses, where a backslash would break the link.
 */
const PLUSES_IN_NAME = new RegExp(
  `\\+\\+(?=[${SCRIPTS_FORMATTED_INSIDE_WORDS}])(?<=(?<![\\w./])[a-z]{1,20}\\+\\+)`,
  'giu',
)

/**
 * Rewrites what our own export never writes: pictures inside the text, links by name, HTML references and so on. Must not
 * be used for exported notes, because these contain such text only if a person typed it.
 */
export function normalizeForeignMarkdown(text: string): string {
  const unquoted = unquoteCode(linkEmbeddedPictures(latexInDollars(text)))
  // Some editors write an empty paragraph between others, where notes need nothing but the empty line.
  const shorter = changeOutsideCode(unquoted, (part) =>
    changeWords(widenTables(withoutGeneratedMarkers(part)), (words) =>
      words.replace(LINK_LINE_BREAK, '$1 ').replace(PICTURE_SIZE, ''),
    )
      .replace(ITEM_SETTING_LINE, '$1')
      .replace(TIME_LOG, '')
      .replace(EMPTY_ITEM, '')
      .replace(LINK_IN_PARAGRAPHS, '$1[$2]')
      .replace(EMPTY_PARAGRAPH, '')
      .replace(BOX_START, boxKindToText)
      .replace(BOX_END, '')
      .replace(TEXT_ABOVE_ITEM, '$&\n')
      .replace(HEADING_OF_ITEM, '- ')
      .replace(HEADING_BELOW_TEXT, (found, heading, line) =>
        heading.length === line.length ? `\n${found}` : found,
      )
      .replace(ROW_ABOVE_TEXT, '$&$1\n'),
  )
  const linked = changeOutsideCode(inlineLinkReferences(shorter), (part) =>
    part.replace(GENERATED_DEFINITION, ''),
  )
  return changeLines(linked, normalizeLine)
}

/** Keeps comments that have no counterpart, because a person may have written them. */
function withoutGeneratedMarkers(text: string): string {
  const names = new Set(Array.from(text.matchAll(GENERATED_END), ([, name]) => name))
  return text.replace(GENERATED_MARKER, (marker, name) => (names.has(name) ? '' : marker))
}

/** Writes "[guide][1]" with the address from "[1]: https://…" as "[guide](https://…)". Without a name, the label is it. */
function inlineLinkReferences(text: string): string {
  const addresses = new Map(
    Array.from(text.matchAll(LINK_DEFINITION), ([, name = '', address = '']) => [
      name.toLowerCase(),
      address,
    ]),
  )
  if (addresses.size === 0) return text
  const used = new Set<string>()
  const link = (found: string, label: string, given: string) => {
    const name = (given || label).toLowerCase()
    const address = addresses.get(name)
    if (!address) return found
    used.add(name)
    return `[${label}](<${address}>)`
  }
  const linked = changeLines(text, (line) =>
    changeWords(line, (words) =>
      words.replace(LINK_REFERENCE, link).replace(PICTURE_REFERENCE, link),
    ),
  )
  return linked.replace(LINK_DEFINITION, (found, name) =>
    used.has(name.toLowerCase()) ? '' : found,
  )
}

/**
 * Replaces the data of pictures with a link to a file, which is then removed like other links to files. Word processors
 * write the data at the end of the text: "[image1]: <data:image/png;base64,…>".
 */
function linkEmbeddedPictures(text: string): string {
  if (!text.includes('data:image/')) return text
  const names = new Set<string>()
  return text
    .replace(PICTURE_DEFINITION, (_definition, name) => {
      names.add(name)
      return ''
    })
    .replace(NAMED_PICTURE, (found, caption, name) =>
      names.has(name) ? `![${caption}](./picture)` : found,
    )
    .replace(PICTURE_DATA, '$1./picture')
}

function normalizeLine(line: string): string {
  const normalized = changeWords(line, (words) =>
    referencesToText(
      normalizeLinks(imagesToMarkdown(words.replace(FIGURE, '<img$1>')))
        .replace(CLASSED_TEXT, classToMarkers)
        .replace(CARET_HIGHLIGHT, '==$1==')
        .replace(BOLD, moveSpaceOut)
        .replace(SETTINGS, '')
        .replace(PLUSES_IN_NAME, '\\+\\+'),
    ),
  )
  if (normalized.trim() === '') return ''
  return addMissingDashes(normalized)
    .replace(HEADING_NAME, '$1')
    .replace(BOX_KIND, boxKindToText)
    .replace(TASK_WORD, (_found, marker, done) => `${marker}[${done ? 'x' : ' '}] `)
    .replace(PROPERTY_NAME, '$1:')
    .replace(WIDE_MARKER, '$1$2')
    .replace(PARAGRAPH_ID_AT_END, '')
}

function classToMarkers(_found: string, words: string, name: string): string {
  const marker = CLASS_MARKERS.get(name) ?? ''
  return marker + words + marker
}

/**
 * Some editors write "**Note: **buy milk" if the space was bold too, which notes would show with its stars. With spaces on
 * both sides, the stars may be ordinary text.
 */
function moveSpaceOut(found: string, words: string): string {
  const hasSpaceAfter = /\s$/.test(words)
  if (/^\s/.test(words) === hasSpaceAfter) return found
  return `**${words.trim()}**${hasSpaceAfter ? ' ' : ''}`
}

function boxKindToText(_found: string, start: string, kind: string, title = ''): string {
  return start + (title || startWithCapital(kind.toLowerCase()))
}

/** Many editors write characters as HTML references, such as "&amp;" and "&nbsp;". */
function referencesToText(words: string): string {
  const indented = words.replace(INDENTATION, keptSpaces)
  const start = indented.search(/\S/)
  const text = decodeReferences(indented, (character, offset) => {
    const isSign =
      MARKDOWN_SIGN.test(character) || (offset === start && LINE_START_SIGN.test(character))
    return isSign ? `\\${character}` : character
  })
  return wellFormed(text)
}

/** As non-breaking spaces, because Markdown ignores other spaces at the start of a line. */
const keptSpaces = (references: string) => '\u00a0'.repeat(references.length / '&nbsp;'.length)
