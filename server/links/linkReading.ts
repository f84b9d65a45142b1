import type { SourceAuthor, SourceFailure, SourceKind } from '@fendles/core/wire/noteSource'
import type { FoundRecipe } from '../recipes/reading/foundRecipe'

// These limits are necessary because pages can be endless, and every device downloads their names and descriptions.

export const MAX_TEXT_LENGTH = 200_000
/** For the description in a page's metadata. On social networks, that can be a whole post. */
export const MAX_CAPTION_LENGTH = 10_000
/** For the names of pages, sites and people. */
export const MAX_NAME_LENGTH = 300
export const MAX_ADDRESS_LENGTH = 4000

export const PAGE_TYPE = /^(?:text\/html|application\/xhtml\+xml|$)/i
export const TEXT_TYPE = /^text\/plain/i
export const PDF_TYPE = /^application\/pdf/i
/** Excludes formats such as SVG, which can contain scripts. */
export const PICTURE_TYPE = /^image\/(?:jpeg|png|webp|gif|avif)\b/i

export type PageBlock = {
  type: 'heading' | 'paragraph' | 'list_item' | 'quote'
  text: string
  /** Whether the whole paragraph is bold, or a list item a heading. Many pages use that for small headings. */
  isBold?: boolean
  /** The second of two blocks within one list item or table row. */
  isRest?: boolean
}

export type ReadPage = {
  /** The address after all redirects. */
  url: string
  kind: SourceKind
  title: string | null
  siteName: string | null
  author: SourceAuthor | null
  publishedAt: string | null
  language: string | null
  description: string | null
  /** The page's main text, without menus and advertisements. */
  blocks: PageBlock[]
  text: string
  /** Whether the end of the text is missing, because the page is too long. */
  isCut: boolean
  picture: { url: string; width: number | null; height: number | null } | null
  icon: string | null
  video: { url: string | null; durationSec: number | null } | null
  /** The page's schema.org objects. */
  data: Record<string, unknown>[]
  recipes: FoundRecipe[]
  /** Also true for pages without the recipe itself, such as cooking videos. */
  isRecipe: boolean
}

export type LinkFailure = {
  ok: false
  failure: SourceFailure
  kind: SourceKind
  /**
   * Stored in the note's `source_status`, so that devices can tell whether the page is gone. "no_signal" stands for all
   * other reasons.
   */
  reason: 'blocked' | 'timeout' | 'network_error' | 'no_signal' | `http_${number}`
}

export type LinkReading = { ok: true; page: ReadPage } | LinkFailure
