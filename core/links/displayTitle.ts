import { collapseWhitespace, isBlank } from '../ids/textFolding'
import { markdownPreviewSplit } from '../note-text/preview'
import { UNSPACED_SCRIPTS } from '../values/unspacedScripts'
import { formatClock } from '../wording/formatClock'
import { replaceAddresses } from './addressesInText'
import { clipTitle } from './clipTitle'
import { enrichmentOf } from './enrichment'
import { linkForNote } from './linkForNote'
import { isGenericLinkTitle, isJustTheLink } from './linkTitles'
import { saysTheSame, titleRepeatsFirstSentence } from './titleRepeatsFirstSentence'

/** Whoever names a note needs all of these, or it has another name on that screen. */
export type TitledNote = {
  title: string | null
  content: string | null
  /** The link the note was saved from. */
  sourceUrl: string | null
  /** What was read from the page of its link, also as the JSON text that is stored. */
  enrichment: unknown
  /** How long somebody spoke into a note without words. */
  recordedMs: number | null
}

type DisplayTitle = {
  text: string
  source: 'title' | 'enrichment' | 'content' | 'recording' | 'url' | 'untitled'
  /** Words for a second line. */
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

/** The one name a note has everywhere: the first of its titles that says something. */
export function resolveDisplayTitle(note: TitledNote): DisplayTitle {
  const link = linkForNote(note)
  const title = ownTitle(note, link)
  const pageTitle = enrichmentTitle(note, link)

  const { first, rest } = markdownPreviewSplit(note.content)
  const preview = `${first} ${rest}`.trim()
  const secondLine = (name: string) => {
    const words = saysTheSame(name, first) ? rest : preview
    return isJustTheLink(words, link) ? null : words || null
  }
  if (title && !titleRepeatsFirstSentence(title, preview)) {
    return { text: clipTitle(title), source: 'title', secondary: secondLine(title) }
  }
  if (pageTitle && !titleRepeatsFirstSentence(pageTitle, preview)) {
    return { text: clipTitle(pageTitle), source: 'enrichment', secondary: secondLine(pageTitle) }
  }
  if (first) return { text: first, source: 'content', secondary: rest || null }
  if (note.recordedMs) {
    const text = `🎙 ${formatClock(note.recordedMs / 1000)}`
    return { text, source: 'recording', secondary: null }
  }
  if (link) return { text: link, source: 'url', secondary: null }
  return { text: UNTITLED, source: 'untitled', secondary: null }
}

export function displayTitleOf(note: TitledNote): string {
  return resolveDisplayTitle(note).text
}

/** The page's title for a search row that has none of its own; better than its snippet. */
export function searchRowLinkTitle({
  snippet,
  ...row
}: Omit<TitledNote, 'content'> & { snippet: string | null }): string | null {
  if (row.title?.trim()) return null
  const content = snippet?.replace(/^…+|…+$/g, '') ?? null
  const { text, source } = resolveDisplayTitle({ ...row, content })
  return source === 'enrichment' ? text : null
}

/** Whether a note's own words, its links left out, are enough to name it. */
function userTextCanNameTheNote(content: string | null | undefined): boolean {
  const text = collapseWhitespace(replaceAddresses(content ?? '', () => ' '))
  // Without spaces, two letters are about a word and say as much as four.
  const letters = text.match(UNSPACED_LETTER)?.length ?? 0
  const words = text.split(' ').filter((word) => SPACED_LETTER.test(word)).length
  return text.length + letters >= OWN_TEXT_MIN_LENGTH && words + letters / 2 >= OWN_TEXT_MIN_WORDS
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
