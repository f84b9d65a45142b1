import { readSettings } from './settings'
import { PortBusyError, startServer } from './startServer'

try {
  const server = await startServer(readSettings())
  console.log(`Fendles is ready at ${server.url}`)
  for (const signal of ['SIGINT', 'SIGTERM'] as const) {
    process.once(signal, () => server.stop().then(() => process.exit(0)))
  }
} catch (error) {
  if (!(error instanceof PortBusyError)) throw error
  console.error(error.message)
  process.exit(1)
}
