import { type PageMessage, parsePageMessage } from '@fendles/core/editor-messages/pageMessages'
import {
  EDITOR_PAGE_VERSION,
  type EditorFont,
  type EditorTheme,
  type Envelope,
  type OpenOptions,
  type PhoneMessage,
} from '@fendles/core/editor-messages/phoneMessages'
import { newId } from '@fendles/core/ids/recordId'
import { createTurns } from '@fendles/core/values/createTurns'
import { createWatchedValue } from '@fendles/core/values/createWatchedValue'
import { withResolvers } from '@fendles/core/values/withResolvers'
import type { EditorFrameHandle } from '../editorFrameProps'
import type { PhoneNoteLink } from '../link/PhoneNoteLink'
import type { MovingSurface } from './movingSurface'
import { PhoneCommandState } from './PhoneCommandState'

/** A note that wants to be on the page. */
export type PhoneEditorConnection = {
  session: Pick<PhoneNoteLink, 'id' | 'open' | 'receive' | 'sendHeld' | 'flush'>
  options: OpenOptions & { readOnly: boolean }
  /** Puts the caret into the note once it is drawn. */
  autoFocus: boolean
  /** How far down the note is to show. The page may start anew, after the person has read on. */
  offsetNow(): number
  onMessage(message: PageMessage): void
  onFailure(wording: string): void
}

/** Where on the window a screen has room for the page. */
type EditorArea = { left: number; top: number; width: number; height: number }

/** A place, and the surface with which it moves. */
type EditorRoom = { area: EditorArea; surface: MovingSurface | null }

/** The room over which the page lies, and whether the note in it can be seen already. */
type ShownPage = EditorRoom & { isDrawn: boolean }

export type PhoneEditorHost = ReturnType<typeof createEditorHost>

const WRONG_PAGE = 'This editor page does not match the phone app. Reopen Fendles.'
/** A page that doesn't answer has crashed. All that it sent before is safe. */
const READ_LIMIT_MS = 2000

type Read = { sessionId: string; settle(): void }

/**
 * Shares the one editor page among the notes that are open. One is on the page at a time, and the
 * next one comes only when the page has handed over all that was typed in the one before.
 */
export function createEditorHost() {
  const attached = new Map<string, PhoneEditorConnection>()
  const rooms = new Map<string, EditorRoom>()
  const commands = new PhoneCommandState()
  const reads = new Map<string, Read>()
  const shownPage = createWatchedValue<ShownPage | null>(null)
  const inTurn = createTurns()
  let frame: EditorFrameHandle | null = null
  let page: 'loading' | 'ready' | 'wrong' = 'loading'
  let theme: EditorTheme | null = null
  let fonts: EditorFont[] | undefined
  let shown: PhoneEditorConnection | null = null
  let isDrawn = false
  let connects = 0

  function post(envelope: Envelope<PhoneMessage>): void {
    if (envelope.message.type === 'focus') frame?.giveFocus?.()
    frame?.post(JSON.stringify(envelope))
  }

  function tellTheme(message: EditorTheme | null): void {
    if (message && page === 'ready') post({ sessionId: '', message })
  }

  function publish(): void {
    const room = shown && rooms.get(shown.session.id)
    shownPage.set(room ? { ...room, isDrawn } : null)
  }

  function show(next: PhoneEditorConnection | null): void {
    shown = next
    isDrawn = false
    // In other letters first, the words would move when the right ones come.
    if (page === 'ready' && fonts && next) {
      const sessionId = next.session.id
      next.session.open(next.options)
      // What makes room around the words would move them once they can be seen.
      for (const message of commands.read(sessionId)) {
        if (message.type !== 'decorations') post({ sessionId, message })
      }
    }
    publish()
  }

  /** Resolves once the page has handed over what was typed. */
  function handOver(sessionId: string): Promise<void> {
    const { promise, resolve } = withResolvers<void>()
    const requestId = newId()
    const settle = () => {
      clearTimeout(timer)
      reads.delete(requestId)
      resolve()
    }
    const timer = setTimeout(settle, READ_LIMIT_MS)
    reads.set(requestId, { sessionId, settle })
    post({ sessionId, message: { type: 'read', requestId } })
    return promise
  }

  async function save(connection: PhoneEditorConnection): Promise<void> {
    const { session } = connection
    if (connection === shown && isDrawn) await handOver(session.id)
    await session.flush()
  }

  function startDrawn(drawn: PhoneEditorConnection): void {
    const { session, autoFocus } = drawn
    const sessionId = session.id
    if (drawn !== shown) return
    session.sendHeld()
    for (const message of commands.read(sessionId)) post({ sessionId, message })
    for (const [requestId, pending] of reads) {
      if (pending.sessionId === sessionId) post({ sessionId, message: { type: 'read', requestId } })
    }
    const offset = drawn.offsetNow()
    if (offset > 0) post({ sessionId, message: { type: 'scroll', offset } })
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
    tellTheme(theme && { ...theme, fonts })
    show(shown)
  }

  return {
    getSnapshot: shownPage.get,
    subscribe: shownPage.subscribe,

    /** The page's frame, or null when it has gone. */
    setFrame(next: EditorFrameHandle | null): void {
      frame = next
    },

    setTheme(next: EditorTheme): void {
      theme = next
      tellTheme(theme)
    },

    /** No note opens before. */
    setFonts(next: EditorFont[]): void {
      const isFirst = fonts === undefined
      fonts = next
      tellTheme(theme && { ...theme, fonts })
      if (isFirst) show(shown)
    },

    /** Brings a note onto the page. Gives the way to take it off again. */
    connect(next: PhoneEditorConnection): () => void {
      const { id } = next.session
      attached.set(id, next)
      if (page === 'wrong') next.onFailure(WRONG_PAGE)
      connects += 1
      const turn = connects
      void inTurn(async () => {
        try {
          if (shown) await save(shown)
        } catch (failure) {
          next.onFailure(wordingOf(failure, 'The previous note could not finish saving.'))
        }
        // Another note has asked for the page meanwhile, or this one is gone.
        if (turn === connects && attached.get(id) === next) show(next)
      })

      return () => {
        void inTurn(async () => {
          if (attached.get(id) !== next) return
          try {
            await save(next)
          } catch (failure) {
            next.onFailure(wordingOf(failure, 'The note could not finish saving.'))
          }
          // It may be on its way back meanwhile.
          if (attached.get(id) !== next) return
          attached.delete(id)
          commands.remove(id)
          if (shown !== next) return
          post({ sessionId: id, message: { type: 'leave' } })
          show(null)
        })
      }
    },

    /** For a note that won't come back to the page. */
    close(sessionId: string): void {
      void inTurn(async () => {
        post({ sessionId, message: { type: 'close' } })
        if (shown?.session.id === sessionId) show(null)
      })
    },

    /** Resolves once all that was typed on the page is saved on this phone. */
    finishTyping(): Promise<void> {
      return inTurn(async () => {
        if (shown) await save(shown)
      })
    },

    /** Runs once every note that has left the page is saved. */
    afterLeaving(work: () => void | Promise<void>): void {
      void inTurn(async () => work())
    },

    /** Whether the page shows this note, so that what is typed can go there. */
    hasDrawn: (sessionId: string) => isDrawn && shown?.session.id === sessionId,

    /** Tells where a note's screen has room for the page; null while the page must not show. */
    setRoom(sessionId: string, room: EditorRoom | null): void {
      if (room) rooms.set(sessionId, room)
      else rooms.delete(sessionId)
      publish()
    },

    send(sessionId: string, message: PhoneMessage): void {
      commands.keep(sessionId, message)
      post({ sessionId, message })
    },

    /** Resolves once the phone has saved what was typed in this note. */
    async read(sessionId: string): Promise<void> {
      await handOver(sessionId)
      await attached.get(sessionId)?.session.flush()
    },

    /** An envelope from the page, on phones as JSON. */
    receive(sent: unknown): void {
      const envelope = readEnvelope(sent)
      const message = envelope && parsePageMessage(envelope.message)
      if (!message) return
      if (message.type === 'ready') {
        becomeReady(message.version)
        return
      }
      const target = attached.get(envelope.sessionId)
      if (!target?.session.receive(envelope)) return
      if (message.type === 'drawn') startDrawn(target)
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
