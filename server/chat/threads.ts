import { withoutCitationTags } from '@fendles/core/chat/citationTags'
import { REFERENCE_ONLY_FALLBACK_TEXT } from '@fendles/core/chat/composerText'
import { isoNow } from '@fendles/core/dates/rowTime'
import { newId, type ThingId } from '@fendles/core/ids/recordId'
import { collapseWhitespace } from '@fendles/core/ids/textFolding'
import { notes } from '@fendles/core/schema/notes'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import { cutText } from '@fendles/core/values/cutText'
import { shortenText } from '@fendles/core/values/shortenText'
import type { ChatQuestion, ChatThread } from '@fendles/core/wire/chat'
import { nextTurn } from '../jobs/nextTurn'
import { isOpenSql } from '../librarian/acts/openProposals'
import { noteTitle } from '../notes/noteTitle'
import type { AccountRows } from '../storage/accountRows'
import {
  chat_attachment_contents,
  chat_attachments,
  chat_threads,
  chat_turns,
  librarian_acts,
} from '../storage/serverTables'

/** Devices receive the last message of every conversation for their search. Longer messages are cut. */
const MAX_LAST_MESSAGE_LENGTH = 4000
const MAX_TITLE_LENGTH = 60
/** Reading the last answer of every conversation takes a while, so other requests are handled between batches. */
const THREADS_PER_BATCH = 100

type StoredThread = StoredRow<typeof chat_threads>

/** A recipe has only one conversation. */
export function openThread(rows: AccountRows, recipeId: ThingId | null): ChatThread {
  const existing = recipeId && recipeThread(rows, recipeId)
  if (existing) return existing
  const [id, now] = [newId(), isoNow()]
  rows.insert(chat_threads, { id, recipe_id: recipeId, created_at: now, updated_at: now })
  return { id, title: null, updatedAt: now }
}

export function recipeThread(rows: AccountRows, recipeId: ThingId): ChatThread | null {
  const [thread] = rows.where(chat_threads, Sql`"recipe_id" = ?`, recipeId)
  return thread ? threadForDevice(rows, thread) : null
}

export function findThread(rows: AccountRows, id: string): ChatThread | null {
  const thread = rows.find(chat_threads, id)
  return thread ? threadForDevice(rows, thread) : null
}

/** Most recent first. Leaves out conversations without a question. */
export async function listThreads(rows: AccountRows): Promise<ChatThread[]> {
  const latest = { order: Sql`"updated_at" DESC, "id" DESC`, limit: Number.MAX_SAFE_INTEGER }
  const threads: ChatThread[] = []
  for (const thread of rows.first(chat_threads, latest, Sql`"title" IS NOT NULL`)) {
    threads.push(threadForDevice(rows, thread))
    if (threads.length % THREADS_PER_BATCH === 0) await nextTurn()
  }
  return threads
}

function threadForDevice(
  rows: AccountRows,
  { id, title, updated_at: updatedAt }: StoredThread,
): ChatThread {
  const last = { order: Sql`"position" DESC`, limit: 1 }
  const [turn] = rows.first(chat_turns, last, Sql`"thread_id" = ? AND "question" IS NOT NULL`, id)
  if (!turn) return { id, title, updatedAt }
  const content = withoutCitationTags(turn.answer).trim() || (turn.question ?? '')
  const createdAt = turn.answered_at ?? turn.asked_at
  const lastMessage = { content: cutText(content, MAX_LAST_MESSAGE_LENGTH), createdAt }
  return { id, title, updatedAt, lastMessage }
}

export function titleOf(
  rows: AccountRows,
  { content, referencedItemIds = [] }: Pick<ChatQuestion, 'content' | 'referencedItemIds'>,
): string {
  // If a question has no text, devices send a placeholder. The title then comes from the first note the question refers
  // to.
  const isWordless = content === REFERENCE_ONLY_FALLBACK_TEXT
  const [note] = isWordless ? rows.findAll(notes, referencedItemIds) : []
  return shortenText(collapseWhitespace(note ? noteTitle(rows, note) : content), MAX_TITLE_LENGTH)
}

const OPEN_SUGGESTIONS_SQL = isOpenSql(Sql`s."thread_id" = ?`)

export function deleteThread(rows: AccountRows, id: string): void {
  for (const table of [chat_attachment_contents, chat_attachments, chat_turns]) {
    rows.removeAll(table, rows.idsWhere(table, Sql`"thread_id" = ?`, id))
  }
  // Without the conversation, nobody would know where its suggestions came from.
  rows.updateWhere(librarian_acts, { status: 'declined' }, OPEN_SUGGESTIONS_SQL, id)
  rows.remove(chat_threads, id)
}
