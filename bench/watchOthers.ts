import { Worker } from 'node:worker_threads'
import { paths } from '../core/wire/paths'

type Bystander = { url: string; headers: Record<string, string> }

/**
 * Keeps sending requests as another person. The returned function stops that, and returns the longest response time in
 * milliseconds.
 */
export function watchOthers({ url, headers }: Bystander): () => Promise<number> {
  const workerCode = `
    const { parentPort, workerData } = require('node:worker_threads')
    const { url, headers } = workerData
    let longest = 0
    const ask = async () => {
      const started = performance.now()
      const answer = await fetch(url, { headers })
      if (!answer.ok) throw new Error('Another person’s request failed: ' + answer.status)
      await answer.text()
      return performance.now() - started
    }
    parentPort.once('message', () => {
      parentPort.postMessage(longest)
      process.exit()
    })
    ask().then(async () => {
      for (;;) {
        await new Promise((resolve) => setTimeout(resolve, 20))
        longest = Math.max(longest, await ask())
      }
    })`
  const workerData = { url: url + paths.me.person, headers }
  const worker = new Worker(workerCode, { eval: true, workerData })
  return () =>
    new Promise((resolve) => {
      worker.once('message', resolve)
      worker.postMessage('stop')
    })
}
