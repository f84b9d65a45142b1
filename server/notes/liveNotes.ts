import type { EventEmitter } from 'node:events'
import type { DatabaseSync } from 'node:sqlite'
import type { AccountId, NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { DEVICE_TOKEN_PLAINTEXT_PREFIX } from '@fendles/core/wire/deviceTokens'
import { paths } from '@fendles/core/wire/paths'
import {
  type Connection,
  type Document,
  Hocuspocus,
  OutgoingMessage,
  type onAuthenticatePayload,
  type WebSocketLike,
} from '@hocuspocus/server'
import crossws from 'crossws/adapters/node'
import type { Sessions, SignedIn } from '../people/sessions'
import { accountRows } from '../storage/accountRows'
import type { WakeUps } from '../sync/wakeUps'
import { type PhoneFrames, receivePhoneFrames } from './phoneFrames'

/** Much more than a phone says of its person. */
const LONGEST_MESSAGE_BYTES = 16 * 1024
/** A change without words: devices ask for those by a request. */
const NEWS = Uint8Array.of(0, 0)

/** Ends a device's part in a note. Phones know what to do by the reason. */
class TurnedAwayError extends Error {
  override name = 'TurnedAwayError'
  readonly code = 1000
  constructor(readonly reason: 'access_recheck' | 'device_token_not_accepted' | 'signed_out') {
    // Without a message nobody logs it.
    super()
  }
}

type Listener = SignedIn & {
  deviceId: string | null
  /** How far the note's words were when the device came in. */
  revision: number
}

type Phone = { device: ReturnType<Hocuspocus['handleConnection']>; frames: PhoneFrames }

/** A note that devices have open, and up to which change of its words they were told. */
type OpenNote = { account: AccountId; revision: number }

export type LiveNotes = ReturnType<typeof createLiveNotes>

/**
 * The socket that devices share the notes on their screens by: who is in a note, where they write,
 * and that something has changed in it. The words themselves go by requests.
 */
export function createLiveNotes(db: DatabaseSync, sessions: Sessions, wakeUps: WakeUps) {
  const openNotes = new WeakMap<Document, OpenNote>()
  const findRevision = db.prepare(
    'SELECT revision FROM note_documents WHERE account = ? AND id = ?',
  )
  const revisionOf = (account: AccountId, noteId: string) =>
    Number(findRevision.get(account, noteId)?.revision ?? 0)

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
      const revision = revisionOf(person.userId, noteId)
      return { ...person, deviceId: requestParameters.get('device'), revision }
    },
    async onLoadDocument({ document, context }) {
      openNotes.set(document, { account: context.userId, revision: context.revision })
    },
    async connected({ connection }) {
      const { frames } = phones.get(connection.webSocket) ?? {}
      frames?.enter(connection.messageAddress)
      connection.onClose(() => frames?.leave(connection.messageAddress))
      const { userId, revision } = connection.context
      if (revisionOf(userId, connection.document.name) > revision) tellNews(connection)
    },
    async beforeHandleMessage({ document }) {
      sendAwaySignedOut(document)
    },
    async beforeHandleAwareness({ states }) {
      // A phone speaks for its own person only.
      for (const other of [...states.keys()].slice(1)) states.delete(other)
    },
  })

  /** Tells all devices of what is new in the database, but for the one that wrote it. */
  function follow(document: Document, writerId: string | null = null): void {
    const open = openNotes.get(document)
    if (!open) return
    const revision = revisionOf(open.account, document.name)
    if (revision <= open.revision) return
    open.revision = revision
    sendAwaySignedOut(document)
    for (const connection of document.getConnections()) {
      if (writerId === null || connection.context.deviceId !== writerId) tellNews(connection)
    }
  }

  function tellNews(connection: Connection): void {
    const message = new OutgoingMessage(connection.messageAddress).createSyncMessage()
    connection.send(message.writeUpdate(NEWS).toUint8Array())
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

  const phones = new Map<WebSocketLike, Phone>()
  const sockets = crossws({
    serverOptions: { maxPayload: LONGEST_MESSAGE_BYTES },
    hooks: {
      open(peer) {
        const socket = peer.websocket as WebSocketLike & EventEmitter
        const device = rooms.handleConnection(socket, peer.request)
        // A device that only reads sends nothing else, and would count as gone.
        socket.on('pong', () => device.touch())
        const frames = receivePhoneFrames({
          handOn: device.handleMessage,
          turnAway: () => peer.terminate(),
        })
        phones.set(socket, { device, frames })
      },
      message(peer, message) {
        phones.get(peer.websocket as WebSocketLike)?.frames.receive(message.uint8Array())
      },
      close(peer, { code = 1000, reason = '' }) {
        const socket = peer.websocket as WebSocketLike
        const phone = phones.get(socket)
        phones.delete(socket)
        phone?.frames.end()
        phone?.device.handleClose({ code, reason })
      },
    },
  })

  return {
    /** Tells the devices that have the note open what another one wrote in it. */
    tell({ account, noteId }: { account: AccountId; noteId: NoteId }, writerId: string): void {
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
