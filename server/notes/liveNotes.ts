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
import { answerPings, NO_AUTO_PONG, type PingedSocket } from '../socketDoors'
import { accountRows } from '../storage/accountRows'
import type { Database } from '../storage/database'
import type { WakeUps } from '../sync/wakeUps'
import { type PhoneFrames, receivePhoneFrames } from './phoneFrames'

/** Much more than a phone says of its person. */
const MAX_MESSAGE_BYTES = 16 * 1024
/** Each window with an open note has one. */
const MAX_SOCKETS_OF_PERSON = 30
/** Others' pages write it into the style of a caret, where anything else could cover their note. */
const COLOUR = /^#[\da-f]{6}$/i
/** A change without words: devices ask for those by a request. */
const NEWS = Uint8Array.of(0, 0)

/** Ends a device's part in a note. Phones know what to do by the reason. */
class TurnedAwayError extends Error {
  override name = 'TurnedAwayError'
  readonly code = 1000
  constructor(
    readonly reason: 'access_recheck' | 'device_token_not_accepted' | 'forbidden' | 'signed_out',
  ) {
    // Without a message nobody logs it.
    super()
  }
}

type Listener = SignedIn & {
  deviceId: string | null
  /** Whose note it is. */
  ownerId: AccountId
  /** How far the note's words were when the device came in. */
  revision: number
}

type Phone = {
  device: ReturnType<Hocuspocus['handleConnection']>
  frames: PhoneFrames
  /** Null until somebody has signed in on it. */
  userId: AccountId | null
  turnAway(): void
}

/** A note that devices have open, and up to which change of its words they were told. */
type OpenNote = { account: AccountId; revision: number }

type Parts = { db: Database; people: People; sessions: Sessions; wakeUps: WakeUps }

export type LiveNotes = ReturnType<typeof createLiveNotes>

/**
 * The socket that devices share the notes on their screens by: who is in a note, where they write,
 * and that something has changed in it. The words themselves go by requests.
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
      // Two notes from before can have one id.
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
      // It may still be on its way, so this is no refusal for good.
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
      // Either may have changed while the device was let in.
      sendFormerAway([connection])
      if (revisionOf(ownerId, connection.document.name) > revision) tellNews(connection)
    },
    async beforeHandleMessage({ document }) {
      sendAwaySignedOut(document)
    },
    async beforeHandleAwareness({ document, context, states, removedClients }) {
      if (!context) return
      const { userId } = context
      // A phone speaks for its own person only.
      const ofOthers = [...document.connections]
        .filter(([connection]) => connection.context.userId !== userId)
        .flatMap(([, { clients }]) => [...clients])
      for (const id of [...[...states.keys()].slice(1), ...ofOthers]) states.delete(id)
      for (const id of ofOthers) removedClients.delete(id)
      const person = people.ownerOf(userId)
      const name = person && shownName(person)
      for (const [id, state] of states) {
        const color = COLOUR.exec(state.user?.color)?.[0]
        states.set(id, { ...state, userId, user: { name, color } })
      }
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

  /** Somebody may have been removed from the note, or the note deleted. */
  function sendFormerAway(connections: readonly Connection<Listener>[]): void {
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
        sendFormerAway(connections)
        follow(document)
      } else {
        sendFormerAway(connections.filter(({ context }) => context.userId === account))
      }
    }
  })

  /** By the requests that opened their sockets. */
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
        // A device that only reads sends nothing else, and would count as gone.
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
    /** Tells the devices that have the note open what another one wrote in it. */
    tell(noteId: NoteId, writerId: string): void {
      const document = rooms.documents.get(noteId)
      if (document) follow(document, writerId)
    },
    door: { path: paths.note.live, open: sockets.handleUpgrade },
    stop(): void {
      unsubscribe()
      sockets.closeAll(1001, 'The server stops.', true)
    },
  }
}
