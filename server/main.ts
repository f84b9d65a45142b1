import { networkInterfaces } from 'node:os'
import { ensureSampleLibrary, SAMPLE_PEOPLE } from './sample/sampleLibrary'
import { readSettings } from './settings'
import { CannotStartError, type RunningServer, startServer } from './startServer'
import { waitForClock } from './storage/waitForClock'

const SAMPLE_TICKET_LIFE_MS = 24 * 3600_000

try {
  const settings = readSettings()
  await waitForClock(settings.dataFolder)
  const server = await startServer(settings)
  // A signal arrives several times if npm and tsx pass it on. Without a listener, the second one would end the process
  // before the server has stopped.
  const signal = new Promise((resolve) => process.on('SIGINT', resolve).on('SIGTERM', resolve))
  void signal.then(server.stop).then(() => process.exit(0))
  console.log(`Fendles is ready at ${addressOf(server)}`)
  // If `FENDLES_DATA` was forgotten, people would otherwise create their accounts again in the wrong folder.
  if (server.context.people.all().length === 0) {
    console.log(
      `There are no accounts in ${settings.dataFolder} yet. If people already have accounts on this server, stop it and set FENDLES_DATA to the folder with their data.`,
    )
  }
  if (settings.host === '0.0.0.0') {
    const { port } = new URL(server.url)
    for (const address of networkAddresses()) {
      console.log(`The phone app in your network reaches it at http://${address}:${port}`)
    }
    console.log('Browsers on other devices need an address that begins with https.')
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

/** Where people open the app. */
function addressOf({ url, context: { settings } }: RunningServer): string {
  return settings.appUrl ?? settings.publicUrl ?? url
}

async function offerSampleLibrary(server: RunningServer): Promise<void> {
  const { people, tickets } = server.context
  await ensureSampleLibrary(server)
  console.log('To look around in a sample library, open one of these addresses. Each works once.')
  for (const { email, name } of Object.values(SAMPLE_PEOPLE)) {
    const person = people.byEmail(email)
    if (!person) continue
    const ticket = tickets.make({ personId: person.id, lifeMs: SAMPLE_TICKET_LIFE_MS })
    const address = new URL('/dev-sign-in', addressOf(server))
    address.search = new URLSearchParams({ ticket, name }).toString()
    console.log(`${name}: ${address}`)
  }
}

function networkAddresses(): string[] {
  return Object.values(networkInterfaces())
    .flatMap((addresses = []) => addresses)
    .filter(({ family, internal }) => family === 'IPv4' && !internal)
    .map(({ address }) => address)
}
