import { setPriority } from 'node:os'
import { Worker } from 'node:worker_threads'
import type { ReaderAnswer } from './createReader'

type Limits = {
  maxBytes: number
  /** Processor time, which doesn't depend on how busy the machine is. */
  maxSeconds: number
}

/**
 * Called in a process that the server has started with `createReader`. Runs `read` on everything
 * that the server sends, and sends back the results.
 */
export function answerServer<Material, Reading>(
  read: (material: Material) => Reading | Promise<Reading>,
  limits: Limits,
): void {
  // Lowers the priority, so that the server's answers to people come first.
  setPriority(10)
  const watch = new Worker(WATCH, {
    eval: true,
    execArgv: [],
    workerData: { ...limits, server: Number(process.argv[2]) },
  })
  watch.unref()

  // Ignores signals meant for the server, such as Ctrl+C. If this process ended first, the server
  // would blame the file that is being read.
  process.on('SIGINT', () => {}).on('SIGTERM', () => {})

  process.on('message', async (material: Material) => {
    watch.postMessage('begins')
    // An error ends this process, which the server takes as a failed reading.
    const reading = await read(material)
    const isSpent = process.memoryUsage.rss() > limits.maxBytes / 2
    process.send?.({ reading, isSpent } satisfies ReaderAnswer<Reading>)
  })
}

/**
 * Ends this process if the server is gone, or if a file takes too much memory or time: a small compressed file can
 * expand to gigabytes. Runs in its own thread, because the main thread can't check anything while it reads a file.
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
