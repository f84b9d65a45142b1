import type { IncomingMessage, ServerResponse } from 'node:http'
import type { Socket } from 'node:net'

type Answer = (request: IncomingMessage, response: ServerResponse) => void

/**
 * Starts a request only after the previous one on the same connection has been answered. The app waits for each
 * response anyway, but an attacker can send thousands of requests at once, which would all start without a pause.
 */
export function oneAfterAnother(answer: Answer): Answer {
  const latest = new WeakMap<Socket, ServerResponse>()
  return (request, response) => {
    const previous = latest.get(request.socket)
    latest.set(request.socket, response)
    if (!previous || previous.writableFinished) answer(request, response)
    else previous.once('close', () => setImmediate(answer, request, response))
  }
}
