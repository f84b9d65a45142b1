import { collapseWhitespace, isBlank } from '../ids/textFolding'
import { addressesInText, replaceAddresses } from '../links/addressesInText'
import { enrichmentOf } from '../links/enrichment'
import { linkForNote } from '../links/linkForNote'
import { isGenericLinkTitle, isJustTheLink } from '../links/linkTitles'
import { markdownPreviewSplit } from '../note-text/preview'
import { UNSPACED_SCRIPTS } from '../values/unspacedScripts'
import { formatClock } from '../wording/formatClock'
import { clipTitle } from './clipTitle'
import { isSameTitle, titleRepeatsFirstSentence } from './titleRepeatsFirstSentence'

/** Everything that can name a note. Screens must pass all of it, or the same note would have different names. */
export type TitledNote = {
  title: string | null
  content: string | null
  sourceUrl: string | null
  /** What was read from the linked page: an object, or the JSON text as stored. */
  enrichment: unknown
  recordedMs: number | null
}

type DisplayTitle = {
  text: string
  source: 'title' | 'enrichment' | 'content' | 'recording' | 'url' | 'untitled'
  /** Text for a second line. */
  secondary: string | null
}

export const UNTITLED = 'Untitled'

const PLACEHOLDER_TITLES = new Set([
  'title',
  'untitled',
  'new note',
  'note',
  'untitled note',
  'attachment note',
  'attachment',
])
const UNSPACED_LETTER = new RegExp(`[${UNSPACED_SCRIPTS}]`, 'gu')
const SPACED_LETTER = new RegExp(`(?![${UNSPACED_SCRIPTS}])[\\p{L}\\p{N}]`, 'u')
const OWN_TEXT_MIN_LENGTH = 12
const OWN_TEXT_MIN_WORDS = 4

/** The name of a note, the same on every screen: the first of its possible titles that says something. */
export function resolveDisplayTitle(note: TitledNote): DisplayTitle {
  const link = linkForNote(note)
  const title = ownTitle(note, link)

  const { first, rest } = markdownPreviewSplit(note.content)
  const pageTitle = isHeadedList(note.content, first) ? null : enrichmentTitle(note, link)
  const preview = `${first} ${rest}`.trim()
  const secondLine = (name: string) => {
    const words = isSameTitle(name, first) ? rest : preview
    return isJustTheLink(words, link) ? null : words || null
  }
  if (title && !titleRepeatsFirstSentence(title, first)) {
    return { text: clipTitle(title), source: 'title', secondary: secondLine(title) }
  }
  if (pageTitle && !titleRepeatsFirstSentence(pageTitle, first)) {
    return { text: clipTitle(pageTitle), source: 'enrichment', secondary: secondLine(pageTitle) }
  }
  if (first) return { text: first, source: 'content', secondary: rest || null }
  if (note.recordedMs) {
    const text = `🎙 ${formatClock(note.recordedMs / 1000)}`
    return { text, source: 'recording', secondary: null }
  }
  const typed = collapseWhitespace(note.title ?? '')
  const address = link ?? (isJustTheLink(typed) ? typed : null)
  if (address) return { text: address, source: 'url', secondary: null }
  return { text: UNTITLED, source: 'untitled', secondary: null }
}

export function displayTitleOf(note: TitledNote): string {
  return resolveDisplayTitle(note).text
}

/** The title of the linked page, for search results that have no title of their own. */
export function searchRowLinkTitle({
  snippet,
  ...row
}: Omit<TitledNote, 'content'> & { snippet: string | null }): string | null {
  if (row.title?.trim()) return null
  const content = snippet?.replace(/^…+|…+$/g, '') ?? null
  const { text, source } = resolveDisplayTitle({ ...row, content })
  return source === 'enrichment' ? text : null
}

function userTextCanNameTheNote(content: string | null | undefined): boolean {
  const text = collapseWhitespace(replaceAddresses(content ?? '', () => ' '))
  // In scripts without spaces, such as Chinese, two letters count as a word of four letters.
  const letters = text.match(UNSPACED_LETTER)?.length ?? 0
  const words = text.split(' ').filter((word) => SPACED_LETTER.test(word)).length
  return text.length + letters >= OWN_TEXT_MIN_LENGTH && words + letters / 2 >= OWN_TEXT_MIN_WORDS
}

/** Whether the note has several links below a line such as "Presents:", which says more than the name of one page. */
function isHeadedList(content: string | null, firstLine: string): boolean {
  const [, secondLink] = addressesInText(content ?? '')
  return secondLink !== undefined && /\p{L}/u.test(replaceAddresses(firstLine, () => ''))
}

function ownTitle(note: TitledNote, link: string | null): string | null {
  const title = collapseWhitespace(note.title ?? '')
  if (isBlank(title)) return null
  const saysSomething = !isJustTheLink(title, link) && !PLACEHOLDER_TITLES.has(title.toLowerCase())
  return saysSomething ? title : null
}

function enrichmentTitle({ content, ...note }: TitledNote, link: string | null): string | null {
  const enrichment = enrichmentOf(note.enrichment)
  const stored = enrichment?.title
  const title = typeof stored === 'string' ? collapseWhitespace(stored) : ''
  if (isGenericLinkTitle(title, link, enrichment) || userTextCanNameTheNote(content)) return null
  return title
}
