import { once } from 'node:events'
import { createServer, type IncomingMessage, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'

export type TestSite = Awaited<ReturnType<typeof startTestSite>>

type Answer = (response: ServerResponse, request: IncomingMessage) => void

export async function startTestSite() {
  const pages = new Map<string, Answer | string>()
  const server = createServer((request, response) => {
    const answer = pages.get(request.url ?? '')
    if (answer === undefined) response.writeHead(404).end()
    else if (typeof answer === 'function') answer(response, request)
    else response.setHeader('content-type', 'text/html').end(answer)
  })
  server.listen(0, '127.0.0.1')
  await once(server, 'listening')
  const origin = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  return {
    origin,
    pages,
    /** Leaves requests for a page unanswered. Resolves when the first one arrives. */
    silence(path: string): Promise<void> {
      return new Promise((resolve) => pages.set(path, () => resolve()))
    },
    async stop() {
      server.closeAllConnections()
      await new Promise((closed) => server.close(closed))
    },
  }
}
