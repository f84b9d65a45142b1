import { isoNow } from '@fendles/core/dates/rowTime'
import { type AccountId, idFrom, newId } from '@fendles/core/ids/recordId'
import { Sql } from '@fendles/core/schema/sql'
import { createSerialQueue } from '@fendles/core/values/createSerialQueue'
import type { chatQuestionSchema } from '@fendles/core/wire/chat'
import type { ChatStreamEvent } from '@fendles/core/wire/chatStream'
import type { z } from 'zod'
import { QueueFullError } from '../people/createFairQueue'
import { type AccountRows, accountRows } from '../storage/accountRows'
import { type Database, transaction } from '../storage/database'
import { chat_threads, chat_turns, librarian_acts } from '../storage/serverTables'
import { createLiveAnswer, type LiveAnswer } from './liveAnswer'
import { doneActions, eventsOf, proposedChanges, type StoredTurn } from './messages'
import { copyAttachment, storeAttachment } from './storeAttachment'
import { deleteThread, titleOf } from './threads'

type AskedQuestion = z.output<typeof chatQuestionSchema>

/** A question whose answer is being written. */
export type Turn = {
  rows: AccountRows
  id: string
  threadId: string
  question: AskedQuestion
  tell(event: ChatStreamEvent): void
  stopped: AbortSignal
}

/** Ends an answer with an error message for the person. The text written so far is kept. */
export class AnswerFailedError extends Error {
  override name = 'AnswerFailedError'
  constructor(
    message: string,
    readonly code: string | null = null,
  ) {
    super(message)
  }
}

const FAILED = 'Something went wrong on the server. Try asking again.'
const SERVER_STOPPED = 'The server stopped before this answer was finished. Try asking again.'

/**
 * How many of a person's questions can be answered or wait for an answer at the same time. Each may read several web
 * pages, so hundreds would use up the server's memory. Devices send refused questions again later.
 */
const MAX_UNANSWERED = 20

type Running = { threadId: string; answer: LiveAnswer; stop: AbortController }
type End = Pick<StoredTurn, 'status' | 'error_message' | 'error_code'>
type Listener = (event: ChatStreamEvent) => void

export type ChatTurns = ReturnType<typeof createChatTurns>

/**
 * Answers each question at most once, whether or not anybody is listening. This isn't a job, because jobs are
 * retried, and an answer may already have changed the library.
 */
export function createChatTurns(db: Database) {
  const running = new Map<string, Running>()
  const queues = new Map<string, ReturnType<typeof createSerialQueue>>()
  const atWork = new Set<Promise<void>>()
  let isStopping = false

  const keyOf = (account: AccountId, id: string) => `${account} ${id}`

  async function runToEnd(turn: Turn, work: (turn: Turn) => Promise<void>): Promise<End> {
    const { stopped } = turn
    try {
      stopped.throwIfAborted()
      await work(turn)
      stopped.throwIfAborted()
      return { status: 'complete', error_message: null, error_code: null }
    } catch (error) {
      if (isStopping) return endWithError(SERVER_STOPPED)
      if (stopped.aborted) return { status: 'cancelled', error_message: null, error_code: null }
      if (error instanceof AnswerFailedError) return endWithError(error.message, error.code)
      console.error(error)
      return endWithError(FAILED)
    }
  }

  /** Writes the answer and saves it. */
  async function write(
    turn: Turn,
    answer: LiveAnswer,
    work: (turn: Turn) => Promise<void>,
  ): Promise<void> {
    const { rows, id } = turn
    const end = await runToEnd(turn, work)
    const now = isoNow()
    const { text, citations, webSources: web_sources } = answer.soFar
    const row = { ...end, answer: text, citations, web_sources, answered_at: now }
    transaction(db, () => {
      rows.update(chat_turns, id, row)
      rows.update(chat_threads, turn.threadId, { updated_at: now })
    })
    running.delete(keyOf(rows.account, id))
    answer.tell(lastEvent(id, end))
  }

  /** The questions of a conversation are answered one after the other. */
  function begin(
    newTurn: Omit<Turn, 'tell' | 'stopped'>,
    work: (turn: Turn) => Promise<void>,
  ): LiveAnswer {
    const { rows, id, threadId } = newTurn
    const answer = createLiveAnswer()
    const stop = new AbortController()
    running.set(keyOf(rows.account, id), { threadId, answer, stop })
    const queueKey = keyOf(rows.account, threadId)
    const inTurn = queues.get(queueKey) ?? createSerialQueue()
    queues.set(queueKey, inTurn)
    const turn = { ...newTurn, tell: answer.tell, stopped: stop.signal }
    const written = inTurn(() => write(turn, answer, work)).catch((error) => {
      // The answer couldn't be saved. When the server restarts, `endInterruptedAnswers` ends it with an error.
      console.error(error)
      running.delete(keyOf(rows.account, id))
      answer.tell({ type: 'error', message: FAILED })
    })
    atWork.add(written)
    void written.then(() => atWork.delete(written))
    return answer
  }

  /** Returns a function that stops listening, or null if there is no such question. */
  function listen(rows: AccountRows, threadId: string, id: string, listener: Listener) {
    const live = running.get(keyOf(rows.account, id))
    if (live?.threadId === threadId) return live.answer.listen(listener)
    const stored = rows.find(chat_turns, id)
    if (stored?.thread_id !== threadId || stored.question === null) return null
    for (const event of eventsOf(rows, stored)) listener(event)
    return () => {}
  }

  return {
    listen,

    isKnown(rows: AccountRows, threadId: string, id: string): boolean {
      const stored = rows.find(chat_turns, id)
      return stored?.thread_id === threadId && stored.question !== null
    },

    ask(
      rows: AccountRows,
      threadId: string,
      question: AskedQuestion,
      work: (turn: Turn) => Promise<void>,
    ): void {
      const { clientRequestId: id } = question
      const own = running.keys().filter((key) => key.startsWith(keyOf(rows.account, '')))
      if ([...own].length >= MAX_UNANSWERED) throw new QueueFullError()
      const isNew = transaction(db, () => storeQuestion(rows, threadId, question))
      if (isNew) begin({ rows, id, threadId, question }, work)
    },

    /**
     * Stops the answer to a question. If the question only arrives later, it isn't answered, unless
     * the person sends it again.
     */
    stop(rows: AccountRows, threadId: string, id: string): void {
      running.get(keyOf(rows.account, id))?.stop.abort()
      if (rows.find(chat_turns, id)) return
      const now = isoNow()
      rows.insert(chat_turns, {
        id,
        thread_id: threadId,
        position: nextPosition(rows, threadId),
        question_id: newId(),
        asked_at: now,
        answered_at: now,
        status: 'cancelled',
      })
    },

    liveAnswer: (account: AccountId) => (id: string) => running.get(keyOf(account, id))?.answer,

    delete(rows: AccountRows, threadId: string): void {
      for (const id of rows.idsWhere(chat_turns, Sql`"thread_id" = ?`, threadId)) {
        running.get(keyOf(rows.account, id))?.stop.abort()
      }
      transaction(db, () => deleteThread(rows, threadId))
    },

    endInterruptedAnswers(): void {
      const interrupted = db.prepare(
        Sql`SELECT account, id FROM chat_turns WHERE status = 'streaming'`,
      )
      for (const { account, id } of interrupted.all()) {
        const rows = accountRows(db, idFrom<AccountId>(String(account)))
        transaction(db, () => {
          const setId = rows.find(chat_turns, String(id))?.done_set_id ?? ''
          // Withdraws the changes that the answer hadn't made yet.
          const open = Sql`"change_set_id" = ? AND "status" = 'proposed'`
          rows.updateWhere(librarian_acts, { status: 'declined' }, open, setId)
          rows.update(chat_turns, String(id), {
            ...endWithError(SERVER_STOPPED),
            answered_at: isoNow(),
          })
        })
      }
    },

    /** Resolves once the texts of all stopped answers are saved. */
    async stopAll(): Promise<void> {
      isStopping = true
      for (const { stop } of running.values()) stop.abort()
      await Promise.all(atWork)
    },
  }
}

function endWithError(message: string, code: string | null = null): End {
  return { status: 'error', error_message: message, error_code: code }
}

function lastEvent(id: string, { status, error_message, error_code }: End): ChatStreamEvent {
  if (status !== 'error') return { type: 'done', messageId: id }
  return { type: 'error', message: error_message ?? FAILED, error: error_code ?? undefined }
}

/**
 * Whether to replace an answer that was stopped or failed, because the person has sent the question
 * again. False if the old answer made or proposed changes, because a new one would repeat them.
 */
export function isAskedAnew(
  rows: AccountRows,
  { clientRequestId: id, sentAgain }: AskedQuestion,
): boolean {
  const turn = sentAgain && rows.find(chat_turns, id)
  if (!turn || turn.status === 'streaming' || turn.status === 'complete') return false
  return doneActions(rows, turn).length === 0 && proposedChanges(rows, turn).length === 0
}

/** False if the question was stopped before it arrived, so it needs no answer. */
function storeQuestion(rows: AccountRows, threadId: string, question: AskedQuestion): boolean {
  const { clientRequestId: id, content, referencedItemIds, attachment, retryOf } = question
  if (isAskedAnew(rows, question)) rows.remove(chat_turns, id)
  const now = isoNow()
  const columns = { question: content, note_ids: referencedItemIds ?? [], asked_at: now }
  const title = rows.find(chat_threads, threadId)?.title ?? titleOf(rows, question)
  rows.update(chat_threads, threadId, { title, updated_at: now })
  if (attachment) storeAttachment(rows, { id, thread_id: threadId }, attachment)
  else if (retryOf) copyAttachment(rows, { id, thread_id: threadId }, retryOf)
  const wasStopped = rows.update(chat_turns, id, columns)
  if (wasStopped) return false
  const position = nextPosition(rows, threadId)
  const turn = { id, thread_id: threadId, position, question_id: newId() }
  rows.insert(chat_turns, { ...turn, ...columns, status: 'streaming' })
  return true
}

function nextPosition(rows: AccountRows, threadId: string): number {
  const last = { order: Sql`"position" DESC`, limit: 1 }
  const [turn] = rows.first(chat_turns, last, Sql`"thread_id" = ?`, threadId)
  return (turn?.position ?? -1) + 1
}
