import type { NoteId } from '@fendles/core/ids/recordId'
import type { StoredRow } from '@fendles/core/schema/rowTypes'
import { Sql } from '@fendles/core/schema/sql'
import type { AppliedChatAction, ChatMessage } from '@fendles/core/wire/chat'
import type { ChatStreamEvent } from '@fendles/core/wire/chatStream'
import { nextTurn } from '../jobs/nextTurn'
import { createActWording } from '../librarian/acts/actWording'
import { actsOfSet } from '../librarian/acts/changeSets'
import type { AccountRows } from '../storage/accountRows'
import { change_sets, chat_attachments, chat_turns } from '../storage/serverTables'
import type { LiveAnswer } from './liveAnswer'

/** How many questions to read at a time, so that long conversations don't block other requests. */
const TURNS_AT_ONCE = 100

/** `question` is null if the person stopped the answer before the question had arrived. */
export type StoredTurn = StoredRow<typeof chat_turns>

export async function listMessages(
  rows: AccountRows,
  threadId: string,
  liveAnswer: (turnId: string) => LiveAnswer | undefined,
): Promise<ChatMessage[]> {
  const attachments = rows.where(chat_attachments, Sql`"thread_id" = ?`, threadId)
  const attachmentOfTurn = new Map(attachments.map((attachment) => [attachment.id, attachment]))
  const messages: ChatMessage[] = []
  const turns = rows
    .where(chat_turns, Sql`"thread_id" = ? AND "question" IS NOT NULL`, threadId)
    .sort((a, b) => a.position - b.position)
  for (const [index, turn] of turns.entries()) {
    if (index % TURNS_AT_ONCE === TURNS_AT_ONCE - 1) await nextTurn()
    messages.push(
      questionOf(turn, attachmentOfTurn.get(turn.id)),
      answerOf(rows, turn, liveAnswer(turn.id)?.soFar),
    )
  }
  return messages
}

function questionOf(turn: StoredTurn, attached?: StoredRow<typeof chat_attachments>): ChatMessage {
  const noteIds: NoteId[] = JSON.parse(turn.note_ids)
  const attachment = attached && {
    kind: attached.kind as 'image' | 'pdf' | 'text',
    name: attached.name,
  }
  return {
    id: turn.question_id,
    role: 'user',
    content: turn.question ?? '',
    citations: [],
    createdAt: turn.asked_at,
    status: 'complete',
    errorMessage: null,
    errorCode: null,
    artifacts: {
      ...(noteIds.length > 0 && { referencedItemIds: noteIds }),
      ...(attachment && { attachment }),
    },
  }
}

function answerOf(rows: AccountRows, turn: StoredTurn, soFar?: LiveAnswer['soFar']): ChatMessage {
  const webSources = soFar?.webSources ?? JSON.parse(turn.web_sources)
  const actions = doneActions(rows, turn)
  const changeSets = proposedChanges(rows, turn)
  return {
    id: turn.id,
    role: 'assistant',
    content: soFar?.text ?? turn.answer,
    citations: soFar?.citations ?? JSON.parse(turn.citations),
    createdAt: turn.answered_at ?? turn.asked_at,
    status: turn.status as ChatMessage['status'],
    errorMessage: turn.error_message,
    errorCode: turn.error_code,
    artifacts: {
      ...(actions.length > 0 && { actions }),
      ...(changeSets.length > 0 && { changeSets }),
      ...(webSources.length > 0 && { webSources }),
    },
  }
}

/** Includes changes that have been undone since. */
export function doneActions(
  rows: AccountRows,
  { done_set_id: setId }: Pick<StoredTurn, 'done_set_id'>,
): AppliedChatAction[] {
  const acts = setId ? actsOfSet(rows, setId) : []
  const done = acts.filter(({ status }) => status === 'applied' || status === 'undone')
  if (done.length === 0) return []
  const { actForDevice } = createActWording(rows, acts)
  return done.map((act) => ({
    action: actForDevice(act),
    undoToken: act.id,
    changeSetId: act.change_set_id ?? undefined,
  }))
}

export function proposedChanges(
  rows: AccountRows,
  { proposed_set_id: setId }: Pick<StoredTurn, 'proposed_set_id'>,
) {
  const set = setId && rows.find(change_sets, setId)
  if (!set) return []
  const actionCount = actsOfSet(rows, set.id).length
  return [{ changeSetId: set.id, title: set.title ?? '', actionCount }]
}

/** Replays a finished answer as stream events. */
export function eventsOf(rows: AccountRows, turn: StoredTurn): ChatStreamEvent[] {
  const { content, citations, artifacts, errorMessage, errorCode } = answerOf(rows, turn)
  const { actions = [], changeSets = [], webSources = [] } = artifacts
  return [
    ...actions.map(({ undoToken = '', ...applied }) => ({
      type: 'action_applied' as const,
      ...applied,
      undoToken,
    })),
    ...changeSets.map((set) => ({ type: 'change_set_proposed' as const, ...set })),
    { type: 'web_sources', sources: webSources },
    { type: 'citations', citations },
    { type: 'delta', text: content },
    turn.status === 'error'
      ? { type: 'error', message: errorMessage ?? '', error: errorCode ?? undefined }
      : { type: 'done', messageId: turn.id },
  ]
}
