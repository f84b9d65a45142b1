import type { NoteId } from '@fendles/core/ids/recordId'
import { APP_BUILD_PARAM } from '@fendles/core/wire/appBuild'
import { paths } from '@fendles/core/wire/paths'
import { HocuspocusProvider, HocuspocusProviderWebsocket } from '@hocuspocus/provider'
import { Awareness } from 'y-protocols/awareness'
import * as Y from 'yjs'
import type { Api } from '../sync/api'
import { retryDelay } from '../sync/pacedWork'

type NoteRoom = {
  /** Who is in the note, and where their cursors are. */
  awareness: Awareness
  leave(): void
}

/** How long the connection stays open after the last note was closed. People often open several notes in a row. */
const KEEP_SOCKET_MS = 5000
const RETRY = { retryFirstMs: 1000, retryMaxMs: 30_000 }
/** If the server refuses a connection for one of these reasons, a retry would fail too. */
const FINAL_REASONS = ['forbidden', 'device_token_not_accepted', 'client_id_conflict']

/**
 * Reports who else is in an open note, and when someone has changed it. The text itself is sent with normal requests,
 * because their responses say whether the server accepted it.
 */
export function createLiveNotes(api: Api, deviceId: string) {
  let socket: HocuspocusProviderWebsocket | null = null
  let closing: ReturnType<typeof setTimeout> | undefined
  const rooms = new Set<NoteRoom>()

  function open(): HocuspocusProviderWebsocket {
    clearTimeout(closing)
    socket ??= new HocuspocusProviderWebsocket({ url: socketAddress(api, deviceId) })
    return socket
  }

  function close(): void {
    clearTimeout(closing)
    socket?.destroy()
    socket = null
  }

  return {
    /**
     * Calls `onNews` when someone has changed the note, and after each new connection, because
     * changes may have been missed before it.
     */
    join(noteId: NoteId, onNews: () => void): NoteRoom {
      // This document stays empty. It only provides the person's client id.
      const document = new Y.Doc()
      const awareness = new Awareness(document)
      // Other devices ignore the first state they receive, so send an empty one before the real one. Otherwise, they
      // would only show the person after 15 seconds, when the state is repeated.
      awareness.setLocalState({})
      let failures = 0
      let retry: ReturnType<typeof setTimeout> | undefined

      function onTurnedAway(reason: string): void {
        if (FINAL_REASONS.includes(reason)) return
        clearTimeout(retry)
        // Signs in again. Don't call `detach` first: that would also close the new connection.
        retry = setTimeout(() => websocket.attach(connection), retryDelay(++failures, RETRY))
      }

      const websocket = open()
      const connection = new NoteConnection({
        name: noteId,
        document,
        awareness,
        websocketProvider: websocket,
        sessionAwareness: true,
        token: () => bearerToken(api),
        onAuthenticated() {
          failures = 0
          onNews()
        },
        onAuthenticationFailed: ({ reason }) => onTurnedAway(reason),
        onClose({ event }) {
          // If `reason` is empty, the whole socket was closed. It reconnects by itself.
          if (event.code === 1000 && event.reason) onTurnedAway(event.reason)
        },
      })
      connection.onNews = onNews
      connection.attach()

      const room: NoteRoom = {
        awareness,
        leave() {
          if (!rooms.delete(room)) return
          clearTimeout(retry)
          connection.destroy()
          document.destroy()
          if (rooms.size === 0) closing = setTimeout(close, KEEP_SOCKET_MS)
        },
      }
      rooms.add(room)
      return room
    },

    /** Connects immediately. Otherwise the next attempt may be half a minute away. */
    networkIsBack(): void {
      void socket?.connect()
    },

    stop(): void {
      for (const room of rooms) room.leave()
      close()
    },
  }
}

const SYNC_MESSAGE = 0

export class NoteConnection extends HocuspocusProvider {
  onNews = () => {}

  /** Announces the person to others in the note, but doesn't request the document. */
  override startSync(): void {
    this.awarenessUpdateHandler({ added: [this.document.clientID], updated: [], removed: [] }, null)
  }

  override onMessage(event: MessageEvent<ArrayBuffer>): void {
    // The message starts with the length of the note's name, the name, and the type of the message.
    const frame = new Uint8Array(event.data)
    if (frame[1 + (frame[0] ?? 0)] === SYNC_MESSAGE) this.onNews()
    else super.onMessage(event)
  }
}

function socketAddress({ baseUrl, build }: Api, deviceId: string): string {
  const query = new URLSearchParams({
    device: deviceId,
    ...(build && { [APP_BUILD_PARAM]: build }),
  })
  return `${baseUrl.replace(/^http/, 'ws')}${paths.note.live}?${query}`
}

async function bearerToken(api: Api): Promise<string> {
  const headers = Object.entries(await api.getHeaders())
  const [, value = ''] = headers.find(([name]) => name.toLowerCase() === 'authorization') ?? []
  const token = value.replace(/^bearer\s+/i, '')
  if (token === '') throw new Error('Nobody is signed in.')
  return token
}
