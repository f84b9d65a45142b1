import type { IncomingMessage, ServerResponse } from 'node:http'
import type { Socket } from 'node:net'

type Answer = (request: IncomingMessage, response: ServerResponse) => void

/**
 * Starts a request only after the previous one on the same connection has been answered. Devices wait for that anyway,
 * but anybody can send thousands at once, which would all start without a pause.
 */
export function oneAfterAnother(answer: Answer): Answer {
  const latest = new WeakMap<Socket, ServerResponse>()
  return (request, response) => {
    const before = latest.get(request.socket)
    latest.set(request.socket, response)
    if (!before || before.writableFinished) answer(request, response)
    else before.once('close', () => setImmediate(answer, request, response))
  }
}
