import { setPriority } from 'node:os'
import { Worker } from 'node:worker_threads'
import type { ReaderAnswer } from './createReader'

type Limits = {
  maxBytes: number
  /** Of a processor's time, which a busy machine doesn't change. */
  maxSeconds: number
}

/** Makes this process the reader of a server, which started it with `createReader`. */
export function answerServer<Material, Reading>(
  read: (material: Material) => Reading | Promise<Reading>,
  limits: Limits,
): void {
  // Answering people comes first.
  setPriority(10)
  const watch = new Worker(WATCH, {
    eval: true,
    execArgv: [],
    workerData: { ...limits, server: Number(process.argv[2]) },
  })
  watch.unref()

  // Ctrl+C reaches this process too. The server ends it then, else the file would seem to have done so.
  process.on('SIGINT', () => {}).on('SIGTERM', () => {})

  process.on('message', async (material: Material) => {
    watch.postMessage('begins')
    // Whatever it throws ends the process, and the server takes that for an answer.
    const reading = await read(material)
    const isSpent = process.memoryUsage.rss() > limits.maxBytes / 2
    process.send?.({ reading, isSpent } satisfies ReaderAnswer<Reading>)
  })
}

/**
 * A few bytes can unfold to any size, and while they do, only another thread still runs. It also
 * ends what a server left behind that was itself ended.
 */
const WATCH = `
  const { parentPort, workerData } = require('node:worker_threads')
  const { maxBytes, maxSeconds, server } = workerData
  let begun = process.cpuUsage()
  parentPort.on('message', () => { begun = process.cpuUsage() })
  setInterval(() => {
    const { user, system } = process.cpuUsage(begun)
    const isTooMuch =
      process.memoryUsage.rss() > maxBytes || (user + system) / 1e6 > maxSeconds
    if (isTooMuch || process.ppid !== server) process.kill(process.pid, 'SIGKILL')
  }, 100)`
