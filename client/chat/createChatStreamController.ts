import type { LiveTurn } from '@fendles/core/chat/displayMessage'
import { applyChatEvent, endAnswer, isLive, NO_ANSWER_YET } from '@fendles/core/chat/liveAnswer'
import {
  type ChatSendOutcome,
  CONNECTION_ENDED,
  classifyStreamError,
  failedOutcome,
  isRefusal,
  type StreamFailure,
} from '@fendles/core/chat/streamFailure'
import { CHAT_STREAM_STALL_TIMEOUT_MS } from '@fendles/core/ids/limits'
import { createWatchedValue } from '@fendles/core/values/createWatchedValue'
import type { ChatQuestion } from '@fendles/core/wire/chat'
import type { ChatStreamEvent } from '@fendles/core/wire/chatStream'
import type { Network } from '../sync/network'
import type { ChatStreams, Listening } from './chatStreams'

/** The rests before an answer is asked for again. After the last one the turn has failed. */
const RESUME_BACKOFF_MS = [500, 1000, 2000, 4000, 8000, 15_000]
const NO_NETWORK = classifyStreamError({ kind: 'network' })
/** A file can take long to the server, and nothing tells how far it is. */
const FILE_LIMIT_MS = 180_000

export type ChatStreamController = ReturnType<typeof createChatStreamController>

/** How a turn went that was asked from this device. */
export type TurnReport = {
  outcome: 'ok' | 'error' | 'offline' | 'stopped'
  /** Null when no word came. */
  firstTextMs: number | null
  totalMs: number
}

type ControllerOptions = {
  threadId: string
  streams: ChatStreams
  network: Network
  stallTimeoutMs?: number
  /** The turn is over, or this device gave up on it. */
  onEnd(): void
  onReport(report: TurnReport): void
}

/** Follows the answer of one conversation, one turn at a time, however often the line breaks. */
export function createChatStreamController(options: ControllerOptions) {
  const { threadId, streams, network, onEnd, onReport } = options
  const stallTimeoutMs = options.stallTimeoutMs ?? CHAT_STREAM_STALL_TIMEOUT_MS
  const turn = createWatchedValue<LiveTurn | null>(null)
  let attempt = new AbortController()
  let resumeAttempts = 0
  let stallTimer: ReturnType<typeof setTimeout> | undefined
  let resumeTimer: ReturnType<typeof setTimeout> | undefined
  /** Of a question that the server doesn't have yet. */
  let tellSender: ((outcome: ChatSendOutcome) => void) | null = null
  let askedAt: number | null = null
  let firstTextAt: number | null = null

  const stopNetwork = network.subscribe(() => {
    if (!network.isOnline() && isBusy()) lose(NO_NETWORK)
  })

  function isBusy(): boolean {
    const now = turn.get()
    return now !== null && isLive(now.answer)
  }

  /** Leaves what ran before without a word. */
  function begin(next: LiveTurn): void {
    quit()
    resumeAttempts = 0
    turn.set(next)
  }

  function quit(): void {
    clearTimeout(stallTimer)
    clearTimeout(resumeTimer)
    attempt.abort()
    attempt = new AbortController()
  }

  /** One connection, from its first to its last word. Whatever comes after it was left is dropped. */
  function listen(connect: (listening: Listening) => Promise<void>, silenceMs: number): void {
    const { signal } = attempt
    watchSilence(signal, silenceMs)
    const onEvent = (event: ChatStreamEvent) => {
      if (!signal.aborted) hear(event, signal)
    }
    connect({ signal, onEvent }).then(
      () => signal.aborted || lose(null),
      (failure) => signal.aborted || lose(classifyStreamError(failure)),
    )
  }

  function watchSilence(signal: AbortSignal, silenceMs = stallTimeoutMs): void {
    clearTimeout(stallTimer)
    stallTimer = setTimeout(() => {
      if (!signal.aborted) lose(NO_NETWORK)
    }, silenceMs)
  }

  function hear(event: ChatStreamEvent, signal: AbortSignal): void {
    const now = turn.get()
    if (!now || !isLive(now.answer)) return
    watchSilence(signal)
    // A stream that only begins again and again makes no progress.
    if (event.type !== 'turn_start') resumeAttempts = 0
    if (event.type === 'heartbeat') return
    if (event.type === 'delta' && event.text !== '') firstTextAt ??= Date.now()
    const answer = applyChatEvent(now.answer, event)
    turn.set({ ...now, isTaken: true, answer })
    tellSender?.({ ok: true })
    tellSender = null
    if (!isLive(answer)) end(answer.status === 'done' ? 'ok' : 'error')
  }

  /** The connection is gone, and the turn isn't over. */
  function lose(failure: StreamFailure | null): void {
    quit()
    const now = turn.get()
    if (!now || !isLive(now.answer)) return
    const isOnline = network.isOnline()
    const isLastTry = isOnline && resumeAttempts === RESUME_BACKOFF_MS.length
    if (!now.isTaken) giveBack(failedOutcome(failure ?? classifyStreamError(null)))
    else if (isLastTry || (failure && isRefusal(failure))) fail(now, failure)
    else {
      turn.set({ ...now, answer: { ...now.answer, status: 'reconnecting', toolStatus: null } })
      // Without a network there is nothing to try: its return resumes.
      if (isOnline) resumeTimer = setTimeout(resume, RESUME_BACKOFF_MS[resumeAttempts++])
    }
  }

  function fail(now: LiveTurn, failure: StreamFailure | null): void {
    const answer = endAnswer(now.answer, {
      status: 'error',
      errorMessage: failure?.kind === 'http' ? failure.message : CONNECTION_ENDED,
      errorKind: failure && isRefusal(failure) ? 'stream' : 'connection',
      errorCode: failure?.code ?? null,
    })
    turn.set({ ...now, answer })
    end(failure?.kind === 'network' ? 'offline' : 'error')
  }

  /** The question isn't part of the conversation: whoever sent it keeps it. */
  function giveBack(outcome: ChatSendOutcome): void {
    turn.set(null)
    askedAt = null
    const tell = tellSender
    tellSender = null
    tell?.(outcome)
  }

  function end(outcome: TurnReport['outcome']): void {
    quit()
    if (askedAt !== null) {
      const firstTextMs = firstTextAt === null ? null : firstTextAt - askedAt
      onReport({ outcome, firstTextMs, totalMs: Date.now() - askedAt })
    }
    askedAt = null
    onEnd()
  }

  function resume(): void {
    quit()
    const now = turn.get()
    if (now) listen((listening) => streams.resume(threadId, now.id, listening), stallTimeoutMs)
  }

  function resumeNow(): void {
    const now = turn.get()
    if (!now?.isTaken || !network.isOnline()) return
    const { status, errorKind } = now.answer
    if (status !== 'reconnecting' && errorKind !== 'connection') return
    resumeAttempts = 0
    const noError = { errorMessage: null, errorKind: null, errorCode: null }
    turn.set({ ...now, answer: { ...now.answer, ...noError, status: 'reconnecting' } })
    resume()
  }

  return {
    threadId,
    getSnapshot: turn.get,
    subscribe: turn.subscribe,
    isBusy,
    /** Doesn't wait any longer for an answer that was lost on its way, nor takes it for failed. */
    resumeNow,

    /**
     * Shows the question at once, and asks it when `prepare` is done. Resolves when the server has
     * it; else it doesn't show any more, and the outcome tells why.
     */
    ask(question: ChatQuestion, prepare: () => Promise<void>): Promise<ChatSendOutcome> {
      const { clientRequestId: id, content, referencedItemIds = [], attachment } = question
      const shown = attachment ? { kind: attachment.kind, name: attachment.name } : null
      begin({
        id,
        question: { content, referencedItemIds, attachment: shown },
        isTaken: false,
        answer: NO_ANSWER_YET,
      })
      askedAt = Date.now()
      firstTextAt = null
      const { signal } = attempt
      return new Promise((resolve, reject) => {
        tellSender = resolve
        prepare().then(
          () => {
            if (signal.aborted) return
            const silenceMs = attachment ? FILE_LIMIT_MS : stallTimeoutMs
            listen((listening) => streams.open(threadId, question, listening), silenceMs)
          },
          (failure) => {
            reject(failure)
            if (!signal.aborted) giveBack({ ok: false, reason: null, failure: null })
          },
        )
      })
    },

    /** Follows an answer that is being written for another device, or since before this page. */
    attach(turnId: string): void {
      if (isBusy()) return
      begin({ id: turnId, question: null, isTaken: true, answer: NO_ANSWER_YET })
      resume()
    },

    stop(): void {
      const now = turn.get()
      if (!now || !isLive(now.answer)) return
      quit()
      // Its failure leaves the answer to be written, and the stored messages show it.
      streams.stop(threadId, now.id).catch(() => {})
      if (now.isTaken) {
        turn.set({ ...now, answer: endAnswer(now.answer, { status: 'stopped' }) })
        end('stopped')
      } else giveBack({ ok: false, reason: 'stopped', failure: null })
    },

    /** Nobody looks at the answer for now. `resumeNow` goes on with it. */
    rest(): void {
      const now = turn.get()
      if (!now?.isTaken || !isLive(now.answer)) return
      quit()
      turn.set({ ...now, answer: { ...now.answer, status: 'reconnecting' } })
    },

    dispose(): void {
      stopNetwork()
      quit()
      tellSender?.(failedOutcome(NO_NETWORK))
    },
  }
}
