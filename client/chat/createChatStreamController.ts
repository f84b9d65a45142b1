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
import { CHAT_STREAM_STALL_TIMEOUT_MS } from '@fendles/core/limits/limits'
import { createObservableValue } from '@fendles/core/values/createObservableValue'
import type { ChatQuestion } from '@fendles/core/wire/chat'
import type { ChatStreamEvent } from '@fendles/core/wire/chatStream'
import type { Network } from '../sync/network'
import type { ChatStreams, Listening } from './chatStreams'

/** The pauses before each attempt to resume an answer. If the last attempt fails, the turn has failed. */
const RESUME_BACKOFF_MS = [500, 1000, 2000, 4000, 8000, 15_000]
const NO_NETWORK = classifyStreamError({ kind: 'network' })
/** Uploading a file can take a long time, and there is no progress that would show whether it has stalled. */
const FILE_TIMEOUT_MS = 180_000

export type ChatStreamController = ReturnType<typeof createChatStreamController>

/** How the answer to a question from this device ended, for usage statistics. */
export type TurnReport = {
  outcome: 'ok' | 'error' | 'offline' | 'stopped'
  /** Null if there was no answer text. */
  firstTextMs: number | null
  totalMs: number
}

type ControllerOptions = {
  threadId: string
  streams: ChatStreams
  network: Network
  stallTimeoutMs?: number
  /** Called when an answer has ended, failed or been stopped, but only if the server had confirmed the question. */
  onEnd(): void
  onReport(report: TurnReport): void
}

/** Streams the answers of one conversation, one turn at a time, and resumes them after lost connections. */
export function createChatStreamController(options: ControllerOptions) {
  const { threadId, streams, network, onEnd, onReport } = options
  const stallTimeoutMs = options.stallTimeoutMs ?? CHAT_STREAM_STALL_TIMEOUT_MS
  const turn = createObservableValue<LiveTurn | null>(null)
  let attempt = new AbortController()
  let resumeAttempts = 0
  let stallTimer: ReturnType<typeof setTimeout> | undefined
  let resumeTimer: ReturnType<typeof setTimeout> | undefined
  /** Resolves the promise of `ask`. */
  let settleAsk: ((outcome: ChatSendOutcome) => void) | null = null
  let askedAt: number | null = null
  let firstTextAt: number | null = null

  const unsubscribeNetwork = network.subscribe(() => {
    if (!network.isOnline() && isBusy()) handleDisconnect(NO_NETWORK)
  })

  function isBusy(): boolean {
    const current = turn.get()
    return current !== null && isLive(current.answer)
  }

  /** Replaces the turn. Cancels the old turn's connection without calling `onEnd` or `onReport`. */
  function begin(next: LiveTurn): void {
    cancelConnection()
    resumeAttempts = 0
    turn.set(next)
  }

  function cancelConnection(): void {
    clearTimeout(stallTimer)
    clearTimeout(resumeTimer)
    attempt.abort()
    attempt = new AbortController()
  }

  function listen(connect: (listening: Listening) => Promise<void>, silenceMs: number): void {
    const { signal } = attempt
    watchSilence(signal, silenceMs)
    const onEvent = (event: ChatStreamEvent) => {
      if (!signal.aborted) handleEvent(event, signal)
    }
    connect({ signal, onEvent }).then(
      () => signal.aborted || handleDisconnect(null),
      (failure) => signal.aborted || handleDisconnect(classifyStreamError(failure)),
    )
  }

  function watchSilence(signal: AbortSignal, silenceMs = stallTimeoutMs): void {
    clearTimeout(stallTimer)
    stallTimer = setTimeout(() => {
      if (!signal.aborted) handleDisconnect(NO_NETWORK)
    }, silenceMs)
  }

  function handleEvent(event: ChatStreamEvent, signal: AbortSignal): void {
    const current = turn.get()
    if (!current || !isLive(current.answer)) return
    watchSilence(signal)
    // A stream that only restarts makes no progress, so it doesn't reset the attempts.
    if (event.type !== 'turn_start') resumeAttempts = 0
    if (event.type === 'heartbeat') return
    if (event.type === 'delta' && event.text !== '') firstTextAt ??= Date.now()
    const answer = applyChatEvent(current.answer, event)
    turn.set({ ...current, serverHasQuestion: true, answer })
    settleAsk?.({ ok: true })
    settleAsk = null
    if (!isLive(answer)) end(answer.status === 'done' ? 'ok' : 'error')
  }

  function handleDisconnect(failure: StreamFailure | null): void {
    cancelConnection()
    const current = turn.get()
    if (!current || !isLive(current.answer)) return
    const isOnline = network.isOnline()
    const isLastTry = isOnline && resumeAttempts === RESUME_BACKOFF_MS.length
    if (!current.serverHasQuestion)
      returnQuestion(failedOutcome(failure ?? classifyStreamError(null)))
    else if (isLastTry || (failure && isRefusal(failure))) fail(current, failure)
    else {
      turn.set({
        ...current,
        answer: { ...current.answer, status: 'reconnecting', toolStatus: null },
      })
      // Without a network there is nothing to retry. `resumeNow` continues the answer.
      if (isOnline) resumeTimer = setTimeout(resume, RESUME_BACKOFF_MS[resumeAttempts++])
    }
  }

  function fail(current: LiveTurn, failure: StreamFailure | null): void {
    const answer = endAnswer(current.answer, {
      status: 'error',
      errorMessage: failure?.kind === 'http' ? failure.message : CONNECTION_ENDED,
      errorKind: failure && isRefusal(failure) ? 'stream' : 'connection',
      errorCode: failure?.code ?? null,
    })
    turn.set({ ...current, answer })
    end(failure?.kind === 'network' ? 'offline' : 'error')
  }

  /** If the server hasn't confirmed the question, the caller of `ask` keeps it and can send it again. */
  function returnQuestion(outcome: ChatSendOutcome): void {
    turn.set(null)
    askedAt = null
    const tell = settleAsk
    settleAsk = null
    tell?.(outcome)
  }

  function end(outcome: TurnReport['outcome']): void {
    cancelConnection()
    if (askedAt !== null) {
      const firstTextMs = firstTextAt === null ? null : firstTextAt - askedAt
      onReport({ outcome, firstTextMs, totalMs: Date.now() - askedAt })
    }
    askedAt = null
    onEnd()
  }

  function resume(): void {
    cancelConnection()
    const current = turn.get()
    if (current)
      listen((listening) => streams.resume(threadId, current.id, listening), stallTimeoutMs)
  }

  function resumeNow(): void {
    const current = turn.get()
    if (!current?.serverHasQuestion || !network.isOnline()) return
    const { status, errorKind } = current.answer
    if (status !== 'reconnecting' && errorKind !== 'connection') return
    resumeAttempts = 0
    const noError = { errorMessage: null, errorKind: null, errorCode: null }
    turn.set({ ...current, answer: { ...current.answer, ...noError, status: 'reconnecting' } })
    resume()
  }

  return {
    threadId,
    getSnapshot: turn.get,
    subscribe: turn.subscribe,
    isBusy,
    /** Resumes an interrupted answer now instead of waiting for the next attempt, even if it counted as failed. */
    resumeNow,

    /**
     * Shows the question immediately, and sends it when `prepare` has finished. Resolves with `ok` when the server
     * confirms the question. Otherwise the question is no longer shown, although the server may have it.
     */
    ask(question: ChatQuestion, prepare: () => Promise<void>): Promise<ChatSendOutcome> {
      const { clientRequestId: id, content, referencedItemIds = [], attachment } = question
      const shown = attachment ? { kind: attachment.kind, name: attachment.name } : null
      begin({
        id,
        question: { content, referencedItemIds, attachment: shown },
        serverHasQuestion: false,
        answer: NO_ANSWER_YET,
      })
      askedAt = Date.now()
      firstTextAt = null
      const { signal } = attempt
      return new Promise((resolve, reject) => {
        settleAsk = resolve
        prepare().then(
          () => {
            if (signal.aborted) return
            const silenceMs = attachment ? FILE_TIMEOUT_MS : stallTimeoutMs
            listen((listening) => streams.open(threadId, question, listening), silenceMs)
          },
          (failure) => {
            reject(failure)
            if (!signal.aborted) returnQuestion({ ok: false, reason: null, failure: null })
          },
        )
      })
    },

    /** Follows an answer to a question from another device, or from before this page was opened. */
    attach(turnId: string): void {
      if (isBusy()) return
      begin({ id: turnId, question: null, serverHasQuestion: true, answer: NO_ANSWER_YET })
      resume()
    },

    stop(): void {
      const current = turn.get()
      if (!current || !isLive(current.answer)) return
      cancelConnection()
      // If this request fails, the server may finish the answer, which then appears with the stored messages.
      streams.stop(threadId, current.id).catch(() => {})
      if (current.serverHasQuestion) {
        turn.set({ ...current, answer: endAnswer(current.answer, { status: 'stopped' }) })
        end('stopped')
      } else returnQuestion({ ok: false, reason: 'stopped', failure: null })
    },

    /** Disconnects while nobody is looking at the answer. `resumeNow` continues it. */
    pause(): void {
      const current = turn.get()
      if (!current?.serverHasQuestion || !isLive(current.answer)) return
      cancelConnection()
      turn.set({ ...current, answer: { ...current.answer, status: 'reconnecting' } })
    },

    dispose(): void {
      unsubscribeNetwork()
      cancelConnection()
      settleAsk?.(failedOutcome(NO_NETWORK))
    },
  }
}
