import { createHash } from 'node:crypto'
import { contentKey } from '@fendles/core/librarian/mergedNote'
import { addressesInText } from '@fendles/core/links/addressesInText'
import { enrichmentOf } from '@fendles/core/links/enrichment'
import { linkOnlyBody } from '@fendles/core/links/linkOnlyBody'
import { postAddress } from '@fendles/core/links/postAddress'
import { addressKey, parseWebAddress } from '@fendles/core/links/webAddress'
import type { notes } from '@fendles/core/schema/notes'
import type { note_sources } from '@fendles/core/schema/noteTables'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { sourceAuthorSchema } from '@fendles/core/wire/noteSource'
import { stemsOf } from '../filing/noteStems'
import { subjectsOf } from './noteSubjects'

type Note = StoredRow<typeof notes>
type Source = StoredRow<typeof note_sources>

/** What two notes can have in common. */
export type TermKind = 'text' | 'address' | 'author' | 'subject'

export type Term = {
  kind: TermKind
  /** The same in all notes that share the term. */
  value: string
  /** May be shown to people. */
  label: string
  /**
   * Whether the term clearly says what the note is about. A shared term only counts if it is sure in at least one of the
   * notes.
   */
  isSure: boolean
}

const MAX_ADDRESSES = 100

export function termsOf(note: Note, source: Source | undefined): Term[] {
  return [...textTerm(note), ...addressTerms(note), ...authorTerm(source), ...subjectTerms(note)]
}

/**
 * Notes with the same text, or with nothing but the same link, have the same key. Texts are hashed, so that the index
 * doesn't contain the text of every note. Null for short texts, which can be the same by coincidence.
 */
export function sameTextKey({ content, source_url }: Pick<Note, 'content' | 'source_url'>) {
  const text = contentKey({ content, sourceUrl: source_url })
  if (text === null || linkOnlyBody(content, source_url)) return text
  return createHash('sha256').update(text).digest('base64')
}

function textTerm(note: Note): Term[] {
  const value = sameTextKey(note)
  return value === null ? [] : [{ kind: 'text', value, label: '', isSure: true }]
}

function addressTerms({ content }: Note): Term[] {
  const keys = new Set<string>()
  for (const address of addressesInText(content).take(MAX_ADDRESSES)) {
    const url = parseWebAddress(address)
    // The same post can have a short and a long link.
    const key = addressKey(postAddress(address) ?? address)
    // Two notes that link to the same home page can be about different things.
    const isPage = url !== null && url.pathname + url.search !== '/'
    if (isPage && key !== null) keys.add(key)
  }
  return [...keys].map((value) => ({ kind: 'address', value, label: '', isSure: true }))
}

function authorTerm(source: Source | undefined): Term[] {
  if (!source?.author || source.deleted_at !== null) return []
  const author = sourceAuthorSchema.safeParse(JSON.parse(source.author)).data
  const label = author?.name?.trim() || author?.handle?.trim()
  if (!label) return []
  const value = `${source.platform}/${(author?.handle ?? label).toLowerCase()}`
  return [{ kind: 'author', value, label, isSure: true }]
}

function subjectTerms({ title, content, enrichment }: Note): Term[] {
  const page = enrichmentOf(enrichment)
  // Ignores the name of the website, which appears on all its pages.
  const site = new Set(stemsOf(String(page?.siteName ?? '')))
  const texts = { title: title ?? String(page?.title ?? ''), content }
  return [...subjectsOf(texts)]
    .filter(([stem]) => !site.has(stem))
    .map(([value, { word, isSure }]) => ({ kind: 'subject', value, label: word, isSure }))
}
