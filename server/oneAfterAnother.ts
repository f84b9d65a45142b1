import type { IncomingMessage, ServerResponse } from 'node:http'
import type { Socket } from 'node:net'

type Answer = (request: IncomingMessage, response: ServerResponse) => void

/**
 * Begins a request once its connection has the answer to the one before. Devices wait for that anyway,
 * but anybody can send thousands at once, which would all begin without a pause.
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
