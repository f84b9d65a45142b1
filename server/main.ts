import { networkInterfaces } from 'node:os'
import { readSettings } from './settings'
import { CannotListenError, startServer } from './startServer'

try {
  const settings = readSettings()
  const server = await startServer(settings)
  console.log(`Fendles is ready at ${server.url}`)
  if (settings.host === '0.0.0.0') {
    const { port } = new URL(server.url)
    for (const address of networkAddresses()) {
      console.log(`Phones in your network reach it at http://${address}:${port}`)
    }
  }
  for (const signal of ['SIGINT', 'SIGTERM'] as const) {
    process.once(signal, () => server.stop().then(() => process.exit(0)))
  }
} catch (error) {
  if (!(error instanceof CannotListenError)) throw error
  console.error(error.message)
  process.exit(1)
}

function networkAddresses(): string[] {
  return Object.values(networkInterfaces())
    .flatMap((addresses = []) => addresses)
    .filter(({ family, internal }) => family === 'IPv4' && !internal)
    .map(({ address }) => address)
}
