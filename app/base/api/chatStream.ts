import { type ChatStreamEvent, chatStreamEventSchema } from '@fendles/core/wire/chatStream'
import { createParser } from 'eventsource-parser'
import { fetch } from 'expo/fetch'
import { API_URL } from '../config/buildConfig'
import { ApiError } from './ApiError'
import { getAuthHeaders } from './authHeaders'
import { refuseSignInPage } from './refuseSignInPage'
import { refusalOf } from './request'

type StreamOptions = {
  method: string
  body?: string
  signal?: AbortSignal
  onEvent(event: ChatStreamEvent): void
}

/** Returns when the stream ends. There is no timeout. */
export async function openChatSseStream(path: string, options: StreamOptions): Promise<void> {
  const { method, body, signal, onEvent } = options
  const headers = await getAuthHeaders()
  const response = await fetch(API_URL + path, {
    method,
    body,
    signal,
    headers: body === undefined ? headers : { 'content-type': 'application/json', ...headers },
  })
    .then(refuseSignInPage)
    .catch((cause) => {
      const reason = cause instanceof Error ? cause.message : String(cause)
      throw new ApiError(`Network error opening ${path}: ${reason}`, 'network', null)
    })
  if (!response.ok || !response.body) {
    throw refusalOf(path, { status: response.status, text: await response.text().catch(() => '') })
  }
  await readEvents(response.body, onEvent)
}

async function readEvents(
  body: ReadableStream<Uint8Array>,
  onEvent: StreamOptions['onEvent'],
): Promise<void> {
  const parser = createParser({
    onEvent({ data }) {
      const event = readEvent(data)
      if (event) onEvent(event)
    },
  })
  const decoder = new TextDecoder()
  const reader = body.getReader()
  for (let piece = await reader.read(); !piece.done; piece = await reader.read()) {
    parser.feed(decoder.decode(piece.value, { stream: true }))
  }
  // Handles the last event even if the server didn't end it with an empty line.
  parser.feed(`${decoder.decode()}\n\n`)
}

/** Null for events that this build doesn't know. */
function readEvent(data: string): ChatStreamEvent | null {
  try {
    return chatStreamEventSchema.safeParse(JSON.parse(data)).data ?? null
  } catch {
    return null
  }
}
