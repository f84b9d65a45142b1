import type { SourceAuthor, SourceFailure, SourceKind } from '@fendles/core/wire/noteSource'
import type { FoundRecipe } from '../recipes/reading/foundRecipe'

// Whoever wrote a page can write without end, and rows with these texts go to every device.

/** Of the words that are kept of a page. */
export const MAX_TEXT_LENGTH = 200_000
/** Of what a page says of itself. Some posts are as long. */
export const MAX_CAPTION_LENGTH = 10_000
/** Of the names of pages, sites and people. */
export const MAX_NAME_LENGTH = 300
export const MAX_ADDRESS_LENGTH = 4000

export const PAGE_TYPE = /^(?:text\/html|application\/xhtml\+xml|$)/i
export const TEXT_TYPE = /^text\/plain/i
export const PDF_TYPE = /^application\/pdf/i
/** No picture that could hold a program, as drawings in SVG can. */
export const PICTURE_TYPE = /^image\/(?:jpeg|png|webp|gif|avif)\b/i

export type PageBlock = {
  type: 'heading' | 'paragraph' | 'list_item' | 'quote'
  text: string
  /** All of a paragraph: many pages have their small headings so. */
  isBold?: boolean
  /** The second of two within one item or row. */
  isRest?: boolean
}

/** What a page says about itself, and what it says. */
export type ReadPage = {
  /** Where it was found, after all redirects. */
  url: string
  kind: SourceKind
  title: string | null
  siteName: string | null
  author: SourceAuthor | null
  publishedAt: string | null
  language: string | null
  description: string | null
  /** Its own words, without menus and advertisements. */
  blocks: PageBlock[]
  /** The words of the blocks, parted by blank lines. */
  text: string
  picture: { url: string; width: number | null; height: number | null } | null
  /** The address of its site's sign. */
  icon: string | null
  video: { url: string | null; durationSec: number | null } | null
  /** What it says in a form for programs: its schema.org objects. */
  data: Record<string, unknown>[]
  recipes: FoundRecipe[]
  /** Also where it keeps its recipe to itself, as films do. */
  isRecipe: boolean
}

export type LinkFailure = {
  ok: false
  failure: SourceFailure
  kind: SourceKind
  /** As notes keep it in `source_status`, which says more about pages that are gone. */
  reason: 'blocked' | 'timeout' | 'network_error' | 'no_signal' | `http_${number}`
}

export type LinkReading = { ok: true; page: ReadPage } | LinkFailure
