import type { SourceAuthor, SourceFailure, SourceKind } from '@fendles/core/wire/noteSource'

/** Of the words that are kept of a page. */
export const LONGEST_TEXT = 200_000

export type PageBlock = {
  type: 'heading' | 'paragraph' | 'list_item' | 'quote'
  text: string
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
  video: { url: string | null; durationSec: number | null } | null
  /** What it says in a form for programs: its schema.org objects. */
  data: Record<string, unknown>[]
}

export type LinkFailure = {
  ok: false
  failure: SourceFailure
  kind: SourceKind
  /** As notes keep it in `source_status`, which says more about pages that are gone. */
  reason: 'blocked' | 'timeout' | 'network_error' | 'no_signal' | `http_${number}`
}

export type LinkReading = { ok: true; page: ReadPage } | LinkFailure
