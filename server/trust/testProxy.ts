import { once } from 'node:events'
import { type AddressInfo, connect, createServer, type Socket } from 'node:net'

/** Delays all data, so that many requests are under way when the connection is cut. */
const DELAY_MS = 150

/** A connection between a device and the server that can be cut in the middle of an answer. */
export async function openTestProxy(serverUrl: string) {
  const sockets = new Set<Socket>()
  let isCut = false
  let streamsReleased = Promise.resolve()

  const proxy = createServer((device) => {
    if (isCut) {
      device.destroy()
      return
    }
    const server = connect(Number(new URL(serverUrl).port), 'localhost')
    let isSyncStream = false
    device.on('data', (bytes) => {
      isSyncStream ||= bytes.includes('/sync/stream')
    })
    forward(device, server)
    forward(server, device, () => (isSyncStream ? streamsReleased : null))
  })
  proxy.listen(0, '127.0.0.1')
  await once(proxy, 'listening')

  function forward(from: Socket, to: Socket, held: () => Promise<void> | null = () => null): void {
    sockets.add(from)
    from.on('data', (bytes) =>
      setTimeout(async () => {
        await held()
        to.write(bytes)
      }, DELAY_MS),
    )
    from.on('error', () => {})
    from.on('close', () => {
      sockets.delete(from)
      setTimeout(() => to.destroy(), DELAY_MS)
    })
  }

  function cut(): void {
    isCut = true
    for (const socket of sockets) socket.destroy()
  }

  return {
    url: `http://127.0.0.1:${(proxy.address() as AddressInfo).port}`,
    cut,
    /** Holds back everything that the server sends in sync streams until the returned function is called. */
    holdNews(): () => void {
      const { promise, resolve } = Promise.withResolvers<void>()
      streamsReleased = promise
      return resolve
    },
    restore(): void {
      isCut = false
    },
    close(): void {
      cut()
      proxy.close()
    },
  }
}
