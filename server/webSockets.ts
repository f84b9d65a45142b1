import type { EventEmitter } from 'node:events'
import type { IncomingMessage, Server } from 'node:http'
import type { Duplex } from 'node:stream'

type WebSocketEndpoint = {
  path: string
  open(request: IncomingMessage, socket: Duplex, head: Buffer): Promise<void>
}

export function acceptWebSockets(server: Server, endpoints: readonly WebSocketEndpoint[]): void {
  server.on('upgrade', (request: IncomingMessage, socket: Duplex, head: Buffer) => {
    // Without a listener, an error on this connection would end the server.
    socket.on('error', () => socket.destroy())
    // Not parsed as a URL, because anybody can send an invalid one.
    const [requestedPath] = (request.url ?? '').split('?')
    const endpoint = endpoints.find(({ path }) => path === requestedPath)
    if (endpoint) endpoint.open(request, socket, head).catch(() => socket.destroy())
    else socket.end('HTTP/1.1 404 Not Found\r\nconnection: close\r\n\r\n')
  })
}

export type PingedSocket = EventEmitter & { pong(ping?: Buffer): void }

/**
 * Turns off the built-in answers to pings, which `answerPings` replaces. The types lack this option, and TypeScript
 * only accepts it if it comes from a constant.
 */
export const NO_AUTO_PONG = { autoPong: false }

/** Answers only the latest ping, because anybody can send thousands at once. */
export function answerPings(socket: PingedSocket): void {
  let latest: Buffer | undefined
  socket.on('ping', (ping: Buffer) => {
    if (!latest) {
      setImmediate(() => {
        socket.pong(latest)
        latest = undefined
      })
    }
    latest = ping
  })
}
