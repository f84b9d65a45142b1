import { type AccountId, idFrom, type NoteId } from '@fendles/core/ids/recordId'
import { notes } from '@fendles/core/schema/notes'
import { Sql } from '@fendles/core/schema/sql'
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
import { nextTurn } from '../jobs/nextTurn'
import { type People, shownName } from '../people/people'
import type { Sessions, SignedIn } from '../people/sessions'
import { noteRights } from '../sharing/rights'
import { accountRows } from '../storage/accountRows'
import type { Database } from '../storage/database'
import type { WakeUps } from '../sync/wakeUps'
import { answerPings, NO_AUTO_PONG, type PingedSocket } from '../webSockets'
import { EMPTY_UPDATE } from './openDocuments'
import { type PhoneFrames, receivePhoneFrames } from './phoneFrames'

/** Larger messages close the connection. The app's own messages are far smaller. */
const MAX_MESSAGE_BYTES = 16 * 1024
/** Each window with an open note has its own socket. Beyond this limit, new ones are refused. */
const MAX_SOCKETS_OF_PERSON = 30
/** Only hex colours are passed on, because other people's apps put the value into CSS. */
const COLOUR = /^#[\da-f]{6}$/i

/** Disconnects a device from a note. The reason tells the device what to do. */
class TurnedAwayError extends Error {
  override name = 'TurnedAwayError'
  readonly code = 1000
  constructor(
    readonly reason: 'access_recheck' | 'device_token_not_accepted' | 'forbidden' | 'signed_out',
  ) {
    // Without a message, the error isn't logged.
    super()
  }
}

type Listener = SignedIn & {
  deviceId: string | null
  ownerId: AccountId
  /** The revision of the note's text when the device connected. */
  revision: number
}

type Phone = {
  device: ReturnType<Hocuspocus['handleConnection']>
  frames: PhoneFrames
  /** Null until somebody has signed in through this connection. */
  userId: AccountId | null
  turnAway(): void
}

/** `revision` is the latest one that devices were notified of. */
type OpenNote = { account: AccountId; revision: number }

type Parts = { db: Database; people: People; sessions: Sessions; wakeUps: WakeUps }

export type LiveNotes = ReturnType<typeof createLiveNotes>

/**
 * The WebSocket that connects devices with the same open note. It tells them who is in the note, where people are
 * writing, and that the text has changed. The text itself is sent by requests.
 */
export function createLiveNotes({ db, people, sessions, wakeUps }: Parts) {
  const openNotes = new WeakMap<Document, OpenNote>()
  const findRevision = db.prepare(
    Sql`SELECT revision FROM note_documents WHERE account = ? AND id = ?`,
  )
  const revisionOf = (account: AccountId, noteId: string) =>
    Number(findRevision.get(account, noteId)?.revision ?? 0)

  class NoteRooms extends Hocuspocus<Listener> {
    override async createDocument(...args: Parameters<Hocuspocus<Listener>['createDocument']>) {
      const document = await super.createDocument(...args)
      // Old notes of two people can have the same id. Their devices must not see each other.
      if (openNotes.get(document)?.account !== args[4]?.ownerId) {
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
      await nextTurn()
      const person = await sessions.signedIn(token)
      if (!person) throw new TurnedAwayError('signed_out')
      const phone = phones.get(request.request)
      if (phone) phone.userId = person.userId
      if (countSocketsOf(person.userId) > MAX_SOCKETS_OF_PERSON) {
        phone?.turnAway()
        throw new TurnedAwayError('access_recheck')
      }
      const rights = noteRights(db, person.userId, idFrom(noteId))
      const ownerId = rights?.ownerId ?? person.userId
      // The server may not have received the note yet. `access_recheck` makes the device try again.
      const isThere = accountRows(db, ownerId).find(notes, noteId)?.deleted_at === null
      if (!isThere) throw new TurnedAwayError('access_recheck')
      const revision = revisionOf(ownerId, noteId)
      return { ...person, deviceId: requestParameters.get('device'), ownerId, revision }
    },
    async onLoadDocument({ document, context }) {
      openNotes.set(document, { account: context.ownerId, revision: context.revision })
    },
    async connected({ connection }) {
      const { frames } = phones.get(connection.request) ?? {}
      frames?.enter(connection.messageAddress)
      connection.onClose(() => frames?.leave(connection.messageAddress))
      const { ownerId, revision } = connection.context
      // The person's rights or the text may have changed while the device was connecting.
      disconnectFormerMembers([connection])
      if (revisionOf(ownerId, connection.document.name) > revision) sendNews(connection)
    },
    async beforeHandleMessage({ document }) {
      disconnectSignedOut(document)
    },
    async beforeHandleAwareness({ document, context, states, removedClients }) {
      if (!context) return
      const { userId } = context
      // A device may only send one cursor, and never that of another person.
      const othersClientIds = [...document.connections]
        .filter(([connection]) => connection.context.userId !== userId)
        .flatMap(([, { clients }]) => [...clients])
      for (const id of [...[...states.keys()].slice(1), ...othersClientIds]) states.delete(id)
      for (const id of othersClientIds) removedClients.delete(id)
      const person = people.ownerOf(userId)
      const name = person && shownName(person)
      for (const [id, state] of states) {
        const color = COLOUR.exec(state.user?.color)?.[0]
        states.set(id, { ...state, userId, user: { name, color } })
      }
    },
  })

  function notifyOfNewText(document: Document, writingDeviceId: string | null = null): void {
    const open = openNotes.get(document)
    if (!open) return
    const revision = revisionOf(open.account, document.name)
    if (revision <= open.revision) return
    open.revision = revision
    disconnectSignedOut(document)
    for (const connection of document.getConnections()) {
      if (writingDeviceId === null || connection.context.deviceId !== writingDeviceId)
        sendNews(connection)
    }
  }

  /** Sends an update without content, after which the device requests the new text. */
  function sendNews(connection: Connection): void {
    const message = new OutgoingMessage(connection.messageAddress).createSyncMessage()
    connection.send(message.writeUpdate(EMPTY_UPDATE).toUint8Array())
  }

  function disconnectSignedOut(document: Document): void {
    for (const connection of document.getConnections()) {
      if (!sessions.isOpen(connection.context.sessionId)) {
        connection.close(new TurnedAwayError('signed_out'))
      }
    }
  }

  function disconnectFormerMembers(connections: readonly Connection<Listener>[]): void {
    for (const connection of connections) {
      const { userId, ownerId } = connection.context
      const isIn = userId === ownerId || noteRights(db, userId, idFrom(connection.document.name))
      if (!isIn) connection.close(new TurnedAwayError('forbidden'))
    }
  }

  const unsubscribe = wakeUps.subscribe((account) => {
    for (const document of rooms.documents.values()) {
      const connections = document.getConnections()
      if (openNotes.get(document)?.account === account) {
        disconnectFormerMembers(connections)
        notifyOfNewText(document)
      } else {
        disconnectFormerMembers(connections.filter(({ context }) => context.userId === account))
      }
    }
  })

  const phones = new Map<Request, Phone>()
  const countSocketsOf = (person: AccountId) =>
    phones.values().reduce((count, { userId }) => count + (userId === person ? 1 : 0), 0)
  const sockets = crossws({
    serverOptions: { maxPayload: MAX_MESSAGE_BYTES, ...NO_AUTO_PONG },
    hooks: {
      open(peer) {
        const socket = peer.websocket as WebSocketLike & PingedSocket
        answerPings(socket)
        const device = rooms.handleConnection(socket, peer.request)
        // A device may send nothing but pongs for a while. Without this, it would be disconnected as inactive.
        socket.on('pong', () => device.touch())
        const turnAway = () => peer.terminate()
        const frames = receivePhoneFrames({
          handOn: device.handleMessage,
          turnAway,
          countPhones: (address) =>
            rooms.documents.get(address.split('\0', 1)[0] ?? '')?.getConnectionsCount() ?? 0,
        })
        phones.set(peer.request, { device, frames, turnAway, userId: null })
      },
      message(peer, message) {
        phones.get(peer.request)?.frames.receive(message.uint8Array())
      },
      close(peer, { code = 1000, reason = '' }) {
        const phone = phones.get(peer.request)
        phones.delete(peer.request)
        phone?.frames.end()
        phone?.device.handleClose({ code, reason })
      },
    },
  })

  return {
    /** Tells the other devices with this note open that its text has changed. */
    notifyOthers(noteId: NoteId, writingDeviceId: string): void {
      const document = rooms.documents.get(noteId)
      if (document) notifyOfNewText(document, writingDeviceId)
    },
    endpoint: { path: paths.note.live, open: sockets.handleUpgrade },
    stop(): void {
      unsubscribe()
      sockets.closeAll(1001, 'The server stops.', true)
    },
  }
}
