import { type AccountId, idFrom } from '@fendles/core/ids/recordId'
import { bytesOfBase64 } from '@fendles/core/values/base64'
import { type HeardMessage, soundMessageSchema } from '@fendles/core/wire/liveTranscription'
import type { Peer } from 'crossws'
import crossws from 'crossws/adapters/node'
import type { ForPerson } from '../ai/openProvider'
import type { Transcriber } from '../ai/transcriber'
import type { Sessions } from '../people/sessions'
import type { Tokens } from '../people/tokens'
import { answerPings, NO_AUTO_PONG, type PingedSocket } from '../webSockets'
import { hearSpeech } from './hearSpeech'

export const LIVE_SPEECH_PATH = '/v1/transcribe/live'

/** Far more than phones send in one message. */
const MAX_MESSAGE_BYTES = 1024 * 1024
/**
 * When a person opens more sockets than this, the oldest is closed. It probably belongs to a phone that has lost its
 * network, which the server may not notice for hours.
 */
const MAX_SOCKETS_OF_PERSON = 10

export type LiveTranscription = ReturnType<typeof createLiveTranscription>

type Options = { tokens: Tokens; sessions: Sessions; transcriber: ForPerson<Transcriber> | null }

type Speaker = ReturnType<typeof hearSpeech> & { account: AccountId; peer: Peer; stop(): void }

/** The WebSocket that sends phones a transcript while somebody is speaking. */
export function createLiveTranscription({ tokens, sessions, transcriber }: Options) {
  const speakers = new Map<string, Speaker>()

  function stopHearing({ id }: Peer): void {
    speakers.get(id)?.stop()
    speakers.delete(id)
  }

  function closeOldestOf(person: AccountId): void {
    const own = [...speakers.values()].filter(({ account }) => account === person)
    const [oldest] = own
    if (!oldest || own.length < MAX_SOCKETS_OF_PERSON) return
    stopHearing(oldest.peer)
    oldest.peer.terminate()
  }

  const sockets = crossws({
    serverOptions: { maxPayload: MAX_MESSAGE_BYTES, ...NO_AUTO_PONG },
    hooks: {
      async upgrade({ url }) {
        const claims = await tokens.read('speech', new URL(url).searchParams.get('token') ?? '')
        if (!claims || !sessions.isOpen(String(claims.sid))) {
          throw new Response(null, { status: 403 })
        }
        return { context: { sessionId: String(claims.sid), account: String(claims.sub) } }
      },
      open(peer) {
        answerPings(peer.websocket as unknown as PingedSocket)
        if (!transcriber) return peer.close()
        const stopping = new AbortController()
        const tell = (message: HeardMessage) => {
          if (!stopping.signal.aborted) peer.send(JSON.stringify(message))
        }
        const account: AccountId = idFrom(String(peer.context.account))
        closeOldestOf(account)
        const hearing = hearSpeech({
          transcriber: transcriber(account),
          tell,
          stopped: stopping.signal,
        })
        speakers.set(peer.id, { ...hearing, account, peer, stop: () => stopping.abort() })
        tell({ message_type: 'session_started' })
      },
      async message(peer, message) {
        const speaker = speakers.get(peer.id)
        if (!speaker) return
        // The person has signed out or deleted the account since.
        if (!sessions.isOpen(String(peer.context.sessionId))) return peer.close()
        try {
          const { audio_base_64, commit } = soundMessageSchema.parse(message.json())
          await speaker.hear(samplesOf(bytesOfBase64(audio_base_64)))
          if (!commit) return
          await speaker.end()
          peer.close()
        } catch (error) {
          // For a voice recording (not for dictation), the missing text is added after the upload.
          if (!speakers.delete(peer.id)) return
          speaker.stop()
          console.error(error)
          peer.send(
            JSON.stringify({ message_type: 'transcriber_error', error: '' } satisfies HeardMessage),
          )
          peer.close()
        }
      },
      close: stopHearing,
    },
  })

  return {
    endpoint: { path: LIVE_SPEECH_PATH, open: sockets.handleUpgrade },
    stop: () => sockets.closeAll(1001, 'The server stops.', true),
  }
}

function samplesOf(bytes: Uint8Array<ArrayBuffer>): Int16Array {
  return new Int16Array(bytes.buffer, 0, bytes.length >> 1)
}
