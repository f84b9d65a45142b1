import { networkInterfaces } from 'node:os'
import { makeSampleLibrary } from './sample/sampleLibrary'
import { readSettings } from './settings'
import { CannotStartError, type RunningServer, startServer } from './startServer'

const SAMPLE_TICKET_LIFE_MS = 24 * 3600_000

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
  if (settings.sample) {
    await offerSampleLibrary(server).catch((error) => {
      console.error('The sample library could not be made. Everything else works.', error)
    })
  }
} catch (error) {
  if (!(error instanceof CannotStartError)) throw error
  console.error(error.message)
  process.exit(1)
}

/** Prints an address that signs in, once, to a library full of things. */
async function offerSampleLibrary(server: RunningServer): Promise<void> {
  const { tickets, settings } = server.context
  const { id, name } = await makeSampleLibrary(server)
  const ticket = tickets.make({ personId: id, lifeMs: SAMPLE_TICKET_LIFE_MS })
  const address = new URL('/dev-sign-in', settings.appUrl ?? server.url)
  address.search = new URLSearchParams({ ticket, name: name ?? '' }).toString()
  console.log(`To look around in a sample library, open this address. It works once:\n${address}`)
}

function networkAddresses(): string[] {
  return Object.values(networkInterfaces())
    .flatMap((addresses = []) => addresses)
    .filter(({ family, internal }) => family === 'IPv4' && !internal)
    .map(({ address }) => address)
}
