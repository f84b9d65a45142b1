import { collapseWhitespace, isBlank } from '../ids/textFolding'
import { linkOnlyBody } from '../links/linkOnlyBody'
import { addressKey } from '../links/webAddress'
import type { Block } from '../note-text/document'
import { plainText } from '../note-text/plainText'
import { analysisOf } from '../note-text/reader'
import { needsBlankLineBetween } from '../note-text/separators'
import { textNodes } from '../note-text/textNodes'
import { serializeMarkdown } from '../note-text/writer'
import { isSameTitle, titleRepeatsFirstSentence } from '../note-titles/titleRepeatsFirstSentence'

export type NoteToMerge = {
  title: string | null
  content: string
  sourceUrl: string | null
  /** `updated_at`, not `client_updated_at`, which is too early for edits made offline. */
  changedAt: string
}

export type MergeDraft = { title: string | null; content: string; draftedAt: string }

/** Notes with less text than this may be equal by coincidence. */
const ENOUGH_TEXT = /^[^\p{L}\p{N}]*(?:[\p{L}\p{N}][^\p{L}\p{N}]*){20}/u

/** Notes with the same key have the same text, or contain only the same link. Null if there is too little text. */
export function contentKey({
  content,
  sourceUrl,
}: Pick<NoteToMerge, 'content' | 'sourceUrl'>): string | null {
  if (linkOnlyBody(content, sourceUrl)) return addressKey(sourceUrl)
  return ENOUGH_TEXT.test(content) ? collapseWhitespace(content) : null
}

/** The title and text of `note` after `folded` was merged into it. */
export function mergedNote(
  note: NoteToMerge,
  folded: NoteToMerge,
  draft: MergeDraft | null,
): { title: string | null; content: string } {
  if (draft && isDraftUsable(draft, [note, folded])) {
    return { title: draft.title ?? note.title, content: draft.content }
  }
  const title = note.title ?? folded.title
  const key = contentKey(folded)
  const isSame = key !== null && key === contentKey(note)
  const text = isSame || containsLines(note, folded) ? '' : folded.content
  const isTitleIncluded =
    folded.title === null || containsTitle({ title, content: note.content }, folded.title)
  const added = isTitleIncluded ? text : underTitle(folded.title ?? '', text)
  if (added === '') return { title, content: note.content }
  return { title, content: isBlank(note.content) ? added : `${note.content}\n\n${added}` }
}

function underTitle(title: string, text: string): string {
  const line: Block = { type: 'paragraph', children: textNodes(title) }
  const [first] = analysisOf(text).doc.blocks
  const needsBlankLine = first !== undefined && needsBlankLineBetween(line, first)
  const written = serializeMarkdown({ blocks: [line] })
  return text === '' ? written : `${written}${needsBlankLine ? '\n\n' : '\n'}${text}`
}

type Texts = Pick<NoteToMerge, 'title' | 'content'>

function containsLines({ content }: Texts, folded: Texts): boolean {
  const lines = new Set(linesOf(content))
  return linesOf(folded.content).every((line) => lines.has(line))
}

function containsTitle({ title, content }: Texts, other: string): boolean {
  return (
    title === other ||
    isSameTitle(other, title ?? '') ||
    linesOf(content).some((line) => titleRepeatsFirstSentence(other, plainText(line)))
  )
}

/** Whether a draft written by a language model may be used: neither note has changed since, and no line was lost. */
export function isDraftUsable(draft: MergeDraft, notes: readonly NoteToMerge[]): boolean {
  return notes.every(
    ({ changedAt, title, content }) =>
      changedAt <= draft.draftedAt &&
      (title === null || containsTitle(draft, title)) &&
      containsLines(draft, { title, content }),
  )
}

function linesOf(text: string): string[] {
  return text
    .split('\n')
    .map((line) => line.trim())
    .filter(Boolean)
}
