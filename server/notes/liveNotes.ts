import type { EventEmitter } from 'node:events'
import type { DatabaseSync } from 'node:sqlite'
import { isoNow } from '@fendles/core/dates/rowTime'
import { notes } from '@fendles/core/schema/notes'
import { DEVICE_TOKEN_PLAINTEXT_PREFIX } from '@fendles/core/wire/deviceTokens'
import { paths } from '@fendles/core/wire/paths'
import {
  type Document,
  Hocuspocus,
  type onAuthenticatePayload,
  type WebSocketLike,
} from '@hocuspocus/server'
import crossws from 'crossws/adapters/node'
import { messageYjsSyncStep1 } from 'y-protocols/sync'
import * as Y from 'yjs'
import type { Sessions, SignedIn } from '../people/sessions'
import { accountRows } from '../storage/accountRows'
import { transaction } from '../storage/database'
import { note_documents } from '../storage/serverTables'
import type { WakeUps } from '../sync/wakeUps'
import { applyDeviceUpdate } from './deviceUpdate'
import { changeWords } from './noteWords'

/** As much as the longest note takes in any script. */
const LONGEST_MESSAGE_BYTES = 16 * 1024 * 1024

/** Ends a device's part in a note. Phones know what to do by the reason. */
class TurnedAwayError extends Error {
  override name = 'TurnedAwayError'
  readonly code = 1000
  constructor(
    readonly reason:
      | 'access_recheck'
      | 'device_token_not_accepted'
      | 'invalid_update'
      | 'signed_out',
  ) {
    // Without a message nobody logs it.
    super()
  }
}

type Listener = SignedIn & { deviceId: string | null }

/** A note that devices have open, and how far its words have come here. */
type OpenNote = { account: string; revision: number }

export type LiveNotes = ReturnType<typeof createLiveNotes>

/**
 * The socket that devices share the notes on their screens by: who is in a note, where they write,
 * and what has changed in it. The words themselves live in the database. Here is only a copy of
 * them, which follows and tells the devices.
 */
export function createLiveNotes(db: DatabaseSync, sessions: Sessions, wakeUps: WakeUps) {
  const openNotes = new WeakMap<Document, OpenNote>()

  class NoteRooms extends Hocuspocus<Listener> {
    override async createDocument(...args: Parameters<Hocuspocus<Listener>['createDocument']>) {
      const document = await super.createDocument(...args)
      // Ids are made by devices, so somebody else's note can have the same one.
      if (openNotes.get(document)?.account !== args[4]?.userId) {
        throw new TurnedAwayError('access_recheck')
      }
      return document
    }
  }

  const rooms = new NoteRooms({
    quiet: true,
    async onAuthenticate(request: onAuthenticatePayload<Listener>): Promise<Listener> {
      const { token, documentName: noteId, requestParameters } = request
      if (token.startsWith(DEVICE_TOKEN_PLAINTEXT_PREFIX)) {
        throw new TurnedAwayError('device_token_not_accepted')
      }
      const person = await sessions.signedIn(token)
      if (!person) throw new TurnedAwayError('signed_out')
      const note = accountRows(db, person.userId).find(notes, noteId)
      // It may still be on its way, so this is no refusal for good.
      if (note?.deleted_at !== null) throw new TurnedAwayError('access_recheck')
      return { ...person, deviceId: requestParameters.get('device') }
    },
    async onLoadDocument({ document, context }) {
      openNotes.set(document, { account: context.userId, revision: -1 })
      // Devices take what they get first for the whole note, so it has to be complete.
      change(document, () => {})
      follow(document)
    },
    // What changed while the note was opened.
    async connected({ connection }) {
      follow(connection.document)
    },
    async beforeHandleMessage({ document }) {
      sendAwaySignedOut(document)
    },
    async beforeSync({ type, payload, document, context }) {
      if (type !== messageYjsSyncStep1) receive(document, payload, context.deviceId)
    },
  })

  /** Stores what a device wrote before anybody hears of it. */
  function receive(document: Document, update: Uint8Array, deviceId: string | null): void {
    try {
      change(document, (stored) => applyDeviceUpdate(stored, update))
    } catch (error) {
      // Over HTTP the device hears what is wrong with it.
      throw error instanceof TurnedAwayError ? error : new TurnedAwayError('invalid_update')
    }
    follow(document, deviceId)
  }

  function change(document: Document, work: (stored: Y.Doc) => void): void {
    const rows = accountRows(db, openNotes.get(document)?.account ?? '')
    transaction(db, () => {
      const note = rows.find(notes, document.name)
      if (note?.deleted_at !== null) throw new TurnedAwayError('access_recheck')
      changeWords(rows, note, { now: isoNow(), change: work })
    })
  }

  /** Takes in what is new in the database and tells the devices, but for the one that wrote it. */
  function follow(document: Document, writerId: string | null = null): void {
    const open = openNotes.get(document)
    if (!open) return
    const [stored] = accountRows(db, open.account).where(
      note_documents,
      '"id" = ? AND "revision" > ?',
      document.name,
      open.revision,
    )
    if (!stored) return
    open.revision = stored.revision
    sendAwaySignedOut(document)
    // What waits to be sent is for all of them.
    document.flush()
    const writer = [...document.connections].filter(
      ([connection]) => writerId !== null && connection.context.deviceId === writerId,
    )
    for (const [connection] of writer) document.connections.delete(connection)
    Y.applyUpdate(document, stored.state, { source: 'local', skipStoreHooks: true })
    document.flush()
    for (const [connection, clients] of writer) document.connections.set(connection, clients)
  }

  function sendAwaySignedOut(document: Document): void {
    for (const connection of document.getConnections()) {
      if (!sessions.isOpen(connection.context.sessionId)) {
        connection.close(new TurnedAwayError('signed_out'))
      }
    }
  }

  const unsubscribe = wakeUps.subscribe((account) => {
    for (const document of rooms.documents.values()) {
      if (openNotes.get(document)?.account === account) follow(document)
    }
  })

  const devices = new Map<string, ReturnType<typeof rooms.handleConnection>>()
  const sockets = crossws({
    serverOptions: { maxPayload: LONGEST_MESSAGE_BYTES },
    hooks: {
      open(peer) {
        const socket = peer.websocket as WebSocketLike & EventEmitter
        const device = rooms.handleConnection(socket, peer.request)
        // A device that only reads sends nothing else, and would count as gone.
        socket.on('pong', () => device.touch())
        devices.set(peer.id, device)
      },
      message: (peer, message) => devices.get(peer.id)?.handleMessage(message.uint8Array()),
      close(peer, { code = 1000, reason = '' }) {
        devices.get(peer.id)?.handleClose({ code, reason })
        devices.delete(peer.id)
      },
    },
  })

  return {
    /** Tells the devices that have the note open what another one wrote in it. */
    tell({ account, noteId }: { account: string; noteId: string }, writerId: string): void {
      const document = rooms.documents.get(noteId)
      if (document && openNotes.get(document)?.account === account) follow(document, writerId)
    },
    door: { path: paths.note.live, open: sockets.handleUpgrade },
    stop(): void {
      unsubscribe()
      sockets.closeAll(1001, 'The server stops.', true)
    },
  }
}
