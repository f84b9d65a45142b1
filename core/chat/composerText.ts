import type { NoteId } from '../ids/recordId'
import { collapseWhitespace } from '../ids/textFolding'
import { CHAT_MAX_REFERENCED_ITEMS, CHAT_MESSAGE_MAX_LENGTH } from '../limits/limits'
import { cutText } from '../values/cutText'
import { hasUnspacedScript } from '../values/unspacedScripts'

export type NoteReference = { id: NoteId; title: string }

/** An "@" and the text after it, at the end of the input. */
type Mention = { query: string; start: number }

const MAX_MENTION_LENGTH = 48
/** The counter appears when this many characters are left. */
const COUNTER_THRESHOLD = 200
const MAX_CHIP_LENGTH = 28

/** Sent if the person only picked notes and typed nothing. */
export const REFERENCE_ONLY_FALLBACK_TEXT = 'Tell me about this.'

export function activeMentionQuery(text: string): Mention | null {
  // Japanese keyboards can also type the wide "＠".
  const start = text.search(/[@＠][^@＠]*$/)
  // Ignores an "@" right after another character, as in email addresses. Chinese and Japanese are written without
  // spaces, so there it does begin a mention.
  const before = text.charAt(start - 1)
  const isInWord = /\S/.test(before) && !hasUnspacedScript(before)
  if (start < 0 || isInWord) return null
  const query = text.slice(start + 1)
  return query.length > MAX_MENTION_LENGTH || /\s/.test(query) ? null : { query, start }
}

/** Removes the mention from the text; the note is shown next to the text instead. */
export function applyMentionPick(text: string, { query, start }: Mention): string {
  const rest = text.slice(0, start) + text.slice(start + 1 + query.length)
  return rest.replace(/[ \t]{2,}/g, ' ').trimEnd()
}

export function addChatReference(
  references: readonly NoteReference[],
  reference: NoteReference,
): readonly NoteReference[] {
  const isAdded = references.some(({ id }) => id === reference.id)
  return isAdded || chatReferencesFull(references) ? references : [...references, reference]
}

export function chatReferencesFull(references: readonly NoteReference[]): boolean {
  return references.length >= CHAT_MAX_REFERENCED_ITEMS
}

export function chatSendText(text: string, references: readonly NoteReference[]): string {
  return text.trim() || (references.length > 0 ? REFERENCE_ONLY_FALLBACK_TEXT : '')
}

export function canSendChatMessage(text: string, references: readonly NoteReference[]): boolean {
  const { length } = chatSendText(text, references)
  return length > 0 && length <= CHAT_MESSAGE_MAX_LENGTH
}

export function composerLengthState(text: string) {
  const remaining = CHAT_MESSAGE_MAX_LENGTH - text.length
  return { remaining, showCounter: remaining <= COUNTER_THRESHOLD, overLimit: remaining < 0 }
}

export function referenceChipLabel(title: string): string {
  const label = collapseWhitespace(title)
  if (label.length <= MAX_CHIP_LENGTH) return label
  return `${cutText(label, MAX_CHIP_LENGTH - 1).trimEnd()}…`
}
