import type { IncomingMessage, ServerResponse } from 'node:http'
import type { Socket } from 'node:net'

type Answer = (request: IncomingMessage, response: ServerResponse) => void

/**
 * Connections that send more requests than this without waiting for a response are closed. Otherwise, an attacker could
 * fill the server's memory with waiting requests.
 */
const MAX_UNANSWERED = 100

/**
 * Starts a request only after the previous one on the same connection has been answered. The app
 * waits for each response anyway, but an attacker could block the server with thousands of requests
 * at once.
 */
export function oneAfterAnother(answer: Answer): Answer {
  const latest = new WeakMap<Socket, { response: ServerResponse; place: number }>()
  return (request, response) => {
    const { socket } = request
    const previous = latest.get(socket)
    const isFree = !previous || previous.response.writableFinished
    const place = isFree ? 1 : previous.place + 1
    latest.set(socket, { response, place })
    if (isFree) answer(request, response)
    else if (place > MAX_UNANSWERED) socket.destroy()
    else previous.response.once('close', () => setImmediate(answer, request, response))
  }
}
