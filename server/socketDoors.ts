import type { EventEmitter } from 'node:events'
import type { IncomingMessage, Server } from 'node:http'
import type { Duplex } from 'node:stream'

/** An address at which devices open a socket. */
type SocketDoor = {
  path: string
  open(request: IncomingMessage, socket: Duplex, head: Buffer): Promise<void>
}

export function openDoors(server: Server, doors: readonly SocketDoor[]): void {
  server.on('upgrade', (request: IncomingMessage, socket: Duplex, head: Buffer) => {
    // Nobody else listens yet, and a connection that breaks now would end the server.
    socket.on('error', () => socket.destroy())
    // Not read as an address: many that people can send are none.
    const [asked] = (request.url ?? '').split('?')
    const door = doors.find(({ path }) => path === asked)
    if (door) door.open(request, socket, head).catch(() => socket.destroy())
    else socket.end('HTTP/1.1 404 Not Found\r\nconnection: close\r\n\r\n')
  })
}

export type PingedSocket = EventEmitter & { pong(ping?: Buffer): void }

/** For the options of a socket's server, whose types lack it. `answerPings` takes its place. */
export const NO_AUTO_PONG = { autoPong: false }

/** Anybody can ping thousands of times at once. An answer to the last is enough. */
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
