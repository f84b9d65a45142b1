import { once } from 'node:events'
import { Worker } from 'node:worker_threads'

/** Each takes as much memory as a small program. */
const MAX_IDLE_THREADS = 2

/**
 * Work in threads of its own, for what may take long: one thread answers everybody. A few are
 * kept for the next time, and those don't keep the process from ending.
 */
export function createThreads(file: string) {
  const idle: Worker[] = []

  /** With a signal, work that is no longer wanted ends with its thread. */
  return async <Result>(message: unknown, signal?: AbortSignal): Promise<Result> => {
    const thread = idle.pop() ?? startThread(file)
    thread.ref()
    thread.postMessage(message)
    try {
      const [result] = await once(thread, 'message', { signal })
      thread.unref()
      if (idle.length < MAX_IDLE_THREADS) idle.push(thread)
      else void thread.terminate()
      return result
    } catch (error) {
      await thread.terminate()
      throw error
    }
  }
}

function startThread(file: string): Worker {
  const thread = new Worker(file, { execArgv: ['--import', import.meta.resolve('tsx')] })
  // Whoever waits for the work hears of a failure. One that comes after would end the server.
  return thread.on('error', () => {})
}
