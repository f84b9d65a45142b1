import type { NoteId } from '@fendles/core/ids/recordId'
import { APP_BUILD_PARAM } from '@fendles/core/wire/appBuild'
import { paths } from '@fendles/core/wire/paths'
import { HocuspocusProvider, HocuspocusProviderWebsocket } from '@hocuspocus/provider'
import { Awareness } from 'y-protocols/awareness'
import * as Y from 'yjs'
import type { Api } from '../sync/api'
import { retryDelay } from '../sync/pacedWork'

type NoteRoom = {
  /** Who is in the note, and where they write. */
  awareness: Awareness
  leave(): void
}

/** Notes are often opened one after the other. */
const KEEP_SOCKET_MS = 5000
const RETRY = { retryFirstMs: 1000, retryMaxMs: 30_000 }
/** Asking again would get the same answer. */
const FINAL_REASONS = ['forbidden', 'device_token_not_accepted', 'client_id_conflict']

/**
 * The socket over which open notes hear who else is in them, and that somebody changed something.
 * The words themselves go by requests, which tell what became of them.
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
    /** `onNews` also hears of every new connection, because nobody knows what was missed before. */
    join(noteId: NoteId, onNews: () => void): NoteRoom {
      // The words aren't in it: it only gives the person a number in the room.
      const document = new Y.Doc()
      const awareness = new Awareness(document)
      // Others ignore a first state, and would see this person only when it is renewed after 15 seconds.
      awareness.setLocalState({})
      let failures = 0
      let retry: ReturnType<typeof setTimeout> | undefined

      function onTurnedAway(reason: string): void {
        if (FINAL_REASONS.includes(reason)) return
        clearTimeout(retry)
        retry = setTimeout(
          () => {
            connection.detach()
            connection.attach()
          },
          retryDelay(++failures, RETRY),
        )
      }

      const connection = new NoteConnection({
        name: noteId,
        document,
        awareness,
        websocketProvider: open(),
        sessionAwareness: true,
        token: () => bearerToken(api),
        onAuthenticated() {
          failures = 0
          onNews()
        },
        onAuthenticationFailed: ({ reason }) => onTurnedAway(reason),
        onClose({ event }) {
          // Otherwise the socket itself broke, and connects again.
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

    /** Otherwise the next try may be half a minute away. */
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

  /** Tells who is here, and doesn't ask for the document. */
  override startSync(): void {
    this.awarenessUpdateHandler({ added: [this.document.clientID], updated: [], removed: [] }, null)
  }

  override onMessage(event: MessageEvent<ArrayBuffer>): void {
    // The length of the note's name, the name, and what kind of message it is.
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
