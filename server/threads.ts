import { once } from 'node:events'
import { Worker } from 'node:worker_threads'

/** Each idle thread takes as much memory as a small program. */
const MAX_IDLE_THREADS = 2

/**
 * Runs long work in worker threads, because the main thread answers all requests. Idle threads don't keep the process
 * from exiting.
 */
export function createThreads(file: string) {
  const idle: Worker[] = []

  /** Aborting `signal` ends the work together with its thread. */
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
  // Without this listener, an error in an idle thread would end the server.
  return thread.on('error', () => {})
}
