import { TRANSCRIBE_SAMPLE_RATE } from '@fendles/core/limits/limits'
import {
  addTranscriptMessage,
  type LiveTranscript,
  NOTHING_HEARD,
} from '@fendles/core/recordings/liveTranscript'
import { base64OfBytes } from '@fendles/core/values/base64'
import {
  type HeardMessage,
  heardMessageSchema,
  type LiveTranscription,
  type SoundMessage,
} from '@fendles/core/wire/liveTranscription'
import { joinSamples } from './joinSamples'

type Options = {
  askSession(): Promise<LiveTranscription>
  onTranscript(heard: LiveTranscript): void
  /** Called if the live transcript ends early. The rest of a recording is transcribed after its upload. */
  onLost(error: unknown): void
}

const SAMPLES_PER_MESSAGE = TRANSCRIBE_SAMPLE_RATE / 10
const OPENING_TIMEOUT_MS = 10_000
/** How long to wait for the last words after the last sound. */
const ENDING_TIMEOUT_MS = 5000
/** WebSocket close codes for a stopped server and a lost connection. */
const LOST_CONNECTION_CODES = [1001, 1006]

/** Transcribes speech while it is being recorded. Sound recorded before the connection opens is sent afterwards. */
export function transcribeLive({ askSession, onTranscript, onLost }: Options) {
  let waiting: Int16Array[] = []
  let waitingLength = 0
  let transcript = NOTHING_HEARD
  let socket: WebSocket | null = null
  let phase: 'opening' | 'open' | 'over' = 'opening'
  /** The last error reported by the server. It only matters if the server then closes the connection. */
  let lastError: Error | null = null
  /** Set once all sound has been sent. Receives whether the transcript is complete. */
  let onEnd: ((hasAll: boolean) => void) | null = null
  const opening = setTimeout(() => lose(new Error('Connecting took too long.')), OPENING_TIMEOUT_MS)

  askSession().then(open).catch(lose)

  function open(session: LiveTranscription): void {
    if (phase === 'over') return
    socket = new WebSocket(addressOf(session))
    socket.onopen = () => {
      clearTimeout(opening)
      phase = 'open'
      sendWaiting()
    }
    socket.onmessage = ({ data }) => hear(String(data))
    socket.onerror = () => lose(new Error('The connection broke.'))
    // The server closes the connection after the last word.
    socket.onclose = ({ code }) =>
      onEnd && !lastError && !LOST_CONNECTION_CODES.includes(code ?? 0)
        ? onEnd(true)
        : lose(lastError ?? new Error('The connection was closed.'))
  }

  function hear(text: string): void {
    const message = messageIn(text)
    if (!message || phase === 'over') return
    if ('error' in message) {
      lastError = new Error(message.message_type)
    } else {
      transcript = addTranscriptMessage(transcript, message)
      onTranscript(transcript)
    }
  }

  function lose(error: unknown): void {
    if (onEnd) {
      onEnd(false)
    } else if (phase !== 'over') {
      close()
      onLost(error)
    }
  }

  function close(): void {
    phase = 'over'
    clearTimeout(opening)
    waiting = []
    socket?.close()
  }

  function sendWaiting(): void {
    if (phase !== 'open') return
    const samples = joinSamples(waiting)
    let sent = 0
    for (; samples.length - sent >= SAMPLES_PER_MESSAGE; sent += SAMPLES_PER_MESSAGE) {
      send(samples.subarray(sent, sent + SAMPLES_PER_MESSAGE))
    }
    waiting = [samples.subarray(sent)]
    waitingLength = samples.length - sent
  }

  function send({ buffer, byteOffset, byteLength }: Int16Array, isLast = false): void {
    const message: SoundMessage = {
      message_type: 'input_audio_chunk',
      audio_base_64: base64OfBytes(new Uint8Array(buffer, byteOffset, byteLength)),
      commit: isLast,
      sample_rate: TRANSCRIBE_SAMPLE_RATE,
    }
    socket?.send(JSON.stringify(message))
  }

  return {
    add(samples: Int16Array): void {
      if (phase === 'over') return
      waiting.push(samples)
      waitingLength += samples.length
      if (waitingLength >= SAMPLES_PER_MESSAGE) sendWaiting()
    },

    /** Waits for the last words. Returns whether the transcript is complete. */
    async end(timeoutMs = ENDING_TIMEOUT_MS): Promise<boolean> {
      let hasAll = false
      if (phase === 'open') {
        sendWaiting()
        send(joinSamples(waiting), true)
        let timer: ReturnType<typeof setTimeout> | undefined
        hasAll = await new Promise<boolean>((resolve) => {
          onEnd = resolve
          timer = setTimeout(resolve, timeoutMs, false)
        })
        clearTimeout(timer)
      }
      close()
      return hasAll
    },

    /** Ends immediately, without the last words. */
    close,
  }
}

/** Null for messages that this version doesn't know. */
function messageIn(text: string): HeardMessage | null {
  try {
    return heardMessageSchema.safeParse(JSON.parse(text)).data ?? null
  } catch {
    return null
  }
}

function addressOf({ wsUrl, token, modelId }: LiveTranscription): string {
  const query = new URLSearchParams({
    token,
    model_id: modelId,
    sample_rate: String(TRANSCRIBE_SAMPLE_RATE),
    audio_format: `pcm_${TRANSCRIBE_SAMPLE_RATE}`,
    // Settles the words at each pause ("voice activity detection").
    commit_strategy: 'vad',
    no_verbatim: 'true',
    include_timestamps: 'true',
  })
  return `${wsUrl}?${query}`
}
