import { type PageMessage, parsePageMessage } from '@fendles/core/editor-messages/pageMessages'
import {
  EDITOR_PAGE_VERSION,
  type EditorFont,
  type EditorTheme,
  type Envelope,
  type OpenOptions,
  type PhoneMessage,
} from '@fendles/core/editor-messages/phoneMessages'
import type { ReadingPlace } from '@fendles/core/editor-messages/readingPlace'
import { newId } from '@fendles/core/ids/recordId'
import { createObservableValue } from '@fendles/core/values/createObservableValue'
import { createSerialQueue } from '@fendles/core/values/createSerialQueue'
import { withResolvers } from '@fendles/core/values/withResolvers'
import type { HostInstance } from 'react-native'
import type { EditorFrameHandle } from '../editorFrameProps'
import type { PhoneNoteLink } from '../link/PhoneNoteLink'
import type { MovingSurface } from './movingSurface'
import { OpenNoteSettings } from './OpenNoteSettings'

/** An open note that wants to be shown on the page. */
export type PhoneEditorConnection = {
  session: Pick<PhoneNoteLink, 'id' | 'open' | 'receive' | 'sendHeld' | 'flush'>
  options: OpenOptions & { readOnly: boolean }
  autoFocus: boolean
  /** Where to continue whenever the page opens the note. Null for its top. */
  getReadingPlace(): ReadingPlace | null
  onMessage(message: PageMessage): void
  onFailure(wording: string): void
}

/** The space that a screen reserves for the page, in window coordinates. */
type EditorArea = { left: number; top: number; width: number; height: number }

type EditorRoom = {
  /** The empty view in which the screen shows the page. */
  view: HostInstance
  area: EditorArea
  surface: MovingSurface | null
}

type ShownPage = EditorRoom & { isDrawn: boolean }

export type PhoneEditorHost = ReturnType<typeof createEditorHost>

const WRONG_PAGE = 'This editor page does not match the phone app. Reopen Fendles.'
/**
 * If the page doesn't answer within this time, assume that it has crashed and stop waiting. Everything it sent before
 * is saved.
 */
const READ_TIMEOUT_MS = 2000

/** A request for everything typed in a note, which the page hasn't answered yet. */
type Read = { sessionId: string; settle(): void }

/**
 * Shares one editor page between all open notes. The page shows one note at a time, and sends everything typed in it
 * before the next one is shown.
 */
export function createEditorHost() {
  /** By session id, like `rooms`. A session is one opening of a note. */
  const attached = new Map<string, PhoneEditorConnection>()
  const rooms = new Map<string, EditorRoom>()
  const settings = new OpenNoteSettings()
  const reads = new Map<string, Read>()
  const shownPage = createObservableValue<ShownPage | null>(null)
  const inTurn = createSerialQueue()
  let frame: EditorFrameHandle | null = null
  let page: 'loading' | 'ready' | 'wrong' = 'loading'
  let theme: EditorTheme | null = null
  let fonts: EditorFont[] | undefined
  let shown: PhoneEditorConnection | null = null
  let isDrawn = false
  let connectCount = 0

  function post(envelope: Envelope<PhoneMessage>): void {
    const { sessionId, message } = envelope
    if (message.type === 'focus' && sessionId === shown?.session.id) frame?.giveFocus?.()
    if (message.type === 'blur') frame?.takeFocus?.()
    frame?.post(JSON.stringify(envelope))
  }

  function sendTheme(message: EditorTheme | null): void {
    if (message && page === 'ready') post({ sessionId: '', message })
  }

  function publish(): void {
    const room = shown && rooms.get(shown.session.id)
    shownPage.set(room ? { ...room, isDrawn } : null)
  }

  function show(next: PhoneEditorConnection | null): void {
    shown = next
    isDrawn = false
    // Wait for the fonts, because the text would move if they changed later.
    if (page === 'ready' && fonts && next) {
      const sessionId = next.session.id
      next.session.open(next.options)
      // Send settings that affect the layout before the note is visible, so that the text doesn't move.
      for (const message of settings.read(sessionId)) {
        if (message.type !== 'decorations') post({ sessionId, message })
      }
    }
    publish()
  }

  function requestTypedText(sessionId: string): Promise<void> {
    const { promise, resolve } = withResolvers<void>()
    const requestId = newId()
    const settle = () => {
      clearTimeout(timer)
      reads.delete(requestId)
      resolve()
    }
    const timer = setTimeout(settle, READ_TIMEOUT_MS)
    reads.set(requestId, { sessionId, settle })
    post({ sessionId, message: { type: 'read', requestId } })
    return promise
  }

  async function save(connection: PhoneEditorConnection): Promise<void> {
    const { session } = connection
    if (connection === shown && isDrawn) await requestTypedText(session.id)
    await session.flush()
  }

  function finishOpening(drawn: PhoneEditorConnection): void {
    const { session, autoFocus } = drawn
    const sessionId = session.id
    if (drawn !== shown) return
    session.sendHeld()
    for (const message of settings.read(sessionId)) post({ sessionId, message })
    for (const [requestId, pending] of reads) {
      if (pending.sessionId === sessionId) post({ sessionId, message: { type: 'read', requestId } })
    }
    const place = drawn.getReadingPlace()
    if (place) post({ sessionId, message: { type: 'scroll', place } })
    if (autoFocus) post({ sessionId, message: { type: 'focus', atEnd: true } })
    isDrawn = true
    publish()
  }

  function becomeReady(version: number): void {
    page = version === EDITOR_PAGE_VERSION ? 'ready' : 'wrong'
    if (page === 'wrong') {
      for (const { onFailure } of attached.values()) onFailure(WRONG_PAGE)
      return
    }
    sendTheme(theme && { ...theme, fonts })
    show(shown)
  }

  return {
    getSnapshot: shownPage.get,
    subscribe: shownPage.subscribe,

    setFrame(next: EditorFrameHandle | null): void {
      frame = next
    },

    setTheme(next: EditorTheme): void {
      theme = next
      sendTheme(theme)
    },

    setFonts(next: EditorFont[]): void {
      const isFirst = fonts === undefined
      fonts = next
      sendTheme(theme && { ...theme, fonts })
      if (isFirst) show(shown)
    },

    connect(next: PhoneEditorConnection): () => void {
      const { id } = next.session
      attached.set(id, next)
      if (page === 'wrong') next.onFailure(WRONG_PAGE)
      connectCount += 1
      const turn = connectCount
      void inTurn(async () => {
        try {
          if (shown) await save(shown)
        } catch (failure) {
          next.onFailure(wordingOf(failure, 'The previous note could not finish saving.'))
        }
        // Skip this if another note has been requested since, or this one was closed.
        if (turn === connectCount && attached.get(id) === next) show(next)
      })

      return () => {
        void inTurn(async () => {
          if (attached.get(id) !== next) return
          try {
            await save(next)
          } catch (failure) {
            next.onFailure(wordingOf(failure, 'The note could not finish saving.'))
          }
          // Skip this if the note has been shown again since.
          if (attached.get(id) !== next) return
          attached.delete(id)
          settings.remove(id)
          if (shown !== next) return
          post({ sessionId: id, message: { type: 'leave' } })
          show(null)
        })
      }
    },

    /** Closes a note that won't be shown again. */
    close(sessionId: string): void {
      void inTurn(async () => {
        post({ sessionId, message: { type: 'close' } })
        if (shown?.session.id === sessionId) show(null)
      })
    },

    /** Resolves once everything typed on the page is saved on this phone. */
    finishTyping(): Promise<void> {
      return inTurn(async () => {
        if (shown) await save(shown)
      })
    },

    /** Runs `work` after all notes that have left the page are saved. */
    afterLeaving(work: () => void | Promise<void>): void {
      void inTurn(async () => work())
    },

    hasDrawn: (sessionId: string) => isDrawn && shown?.session.id === sessionId,

    /** Null hides this note. */
    setRoom(sessionId: string, room: EditorRoom | null): void {
      if (room) rooms.set(sessionId, room)
      else rooms.delete(sessionId)
      publish()
    },

    send(sessionId: string, message: PhoneMessage): void {
      settings.save(sessionId, message)
      post({ sessionId, message })
    },

    /** Adds a letter to the shown note, before those that were typed on the page. */
    addLetter(letter: string): void {
      if (shown) post({ sessionId: shown.session.id, message: { type: 'letter', letter } })
    },

    /** Resolves once the phone has saved everything typed in this note. */
    async saveTypedText(sessionId: string): Promise<void> {
      await requestTypedText(sessionId)
      await attached.get(sessionId)?.session.flush()
    },

    receive(sent: unknown): void {
      const envelope = readEnvelope(sent)
      const message = envelope && parsePageMessage(envelope.message)
      if (!message) return
      if (message.type === 'ready') {
        becomeReady(message.version)
        return
      }
      const target = attached.get(envelope.sessionId)
      if (!target?.session.receive(message)) return
      if (message.type === 'drawn') finishOpening(target)
      if (message.type === 'read-result') reads.get(message.requestId)?.settle()
      target.onMessage(message)
    },
  }
}

export function readEnvelope(sent: unknown): Envelope<unknown> | null {
  try {
    const envelope = typeof sent === 'string' ? JSON.parse(sent) : sent
    return typeof envelope?.sessionId === 'string' ? envelope : null
  } catch {
    return null
  }
}

function wordingOf(failure: unknown, otherwise: string): string {
  return (failure instanceof Error && failure.message) || otherwise
}
