import { collapseWhitespace } from '../ids/textFolding'
import { markdownPreviewSplit, markdownToPreviewText } from '../note-text/preview'
import { clipTitle } from './clipTitle'
import type { LinkEnrichment } from './enrichment'
import { linkForItem } from './linkForItem'
import { isGenericLinkTitle, isJustTheLink } from './linkTitles'
import { titleRepeatsFirstSentence } from './titleRepeatsFirstSentence'

export type TitledNote = {
  title?: string | null
  content?: string | null
  /** The link the note was saved from. */
  sourceUrl?: string | null
  enrichment?: LinkEnrichment | null
}

export type DisplayTitle = {
  text: string
  source: 'title' | 'enrichment' | 'content' | 'url' | 'untitled'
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
const OWN_TEXT_MIN_LENGTH = 12
const OWN_TEXT_MIN_WORDS = 4

/** The one name a note has everywhere: the first of its titles that says something. */
export function resolveDisplayTitle(note: TitledNote): DisplayTitle {
  const link = linkForItem(note)
  const title = ownTitle(note, link)
  const pageTitle = enrichmentTitle(note, link)

  const preview = title || pageTitle ? markdownToPreviewText(note.content) : ''
  if (title && !titleRepeatsFirstSentence(title, preview)) {
    return { text: title, source: 'title', secondary: secondLine(preview, title, link) }
  }
  if (pageTitle && !titleRepeatsFirstSentence(pageTitle, preview)) {
    return {
      text: pageTitle,
      source: 'enrichment',
      secondary: secondLine(preview, pageTitle, link),
    }
  }
  const { first, rest } = markdownPreviewSplit(note.content)
  if (first) return { text: first, source: 'content', secondary: rest || null }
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
}: Omit<TitledNote, 'content'> & { snippet?: string | null }): string | null {
  if (row.title?.trim()) return null
  const content = snippet?.replace(/^…+|…+$/g, '')
  const { text, source } = resolveDisplayTitle({ ...row, content })
  return source === 'enrichment' ? text : null
}

/** Whether a note's own words, its links left out, are enough to name it. */
export function userTextCanNameTheNote(content: string | null | undefined): boolean {
  const words = collapseWhitespace((content ?? '').replace(/https?:\/\/[^\s<>"'`\]]*/gi, ' '))
  return words.length >= OWN_TEXT_MIN_LENGTH && words.split(' ').length >= OWN_TEXT_MIN_WORDS
}

export function normalizeSnippet(snippet: string | null | undefined): string | null {
  return collapseWhitespace(snippet ?? '') || null
}

function ownTitle(note: TitledNote, link: string | null): string | null {
  const title = markdownToPreviewText(note.title)
  const saysSomething = !isJustTheLink(title, link) && !PLACEHOLDER_TITLES.has(title.toLowerCase())
  return saysSomething ? clipTitle(title) : null
}

function enrichmentTitle({ content, enrichment }: TitledNote, link: string | null): string | null {
  const stored = enrichment?.title
  const title = typeof stored === 'string' ? collapseWhitespace(stored) : ''
  if (isGenericLinkTitle(title, link, enrichment) || userTextCanNameTheNote(content)) return null
  return clipTitle(title)
}

function secondLine(preview: string, title: string, link: string | null): string | null {
  return preview === title || isJustTheLink(preview, link) ? null : preview || null
}
