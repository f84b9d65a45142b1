import { Worker } from 'node:worker_threads'

const idle: Worker[] = []

/**
 * Reuses threads between tests. The sync engine runs each library file in its own threads and ends them with it,
 * but starting one takes longer than most tests.
 */
export function openTestThread(...args: ConstructorParameters<typeof Worker>): Worker {
  const thread = idle.pop() ?? startThread(...args)
  thread.ref()
  return thread
}

function startThread(...args: ConstructorParameters<typeof Worker>): Worker {
  const thread = new Worker(...args)
  const send = thread.postMessage.bind(thread)
  thread.postMessage = (message, transfer) => {
    // After this message the thread would ignore the next library.
    if (message.type !== 'RELEASE') send(message, transfer)
  }
  thread.terminate = async () => {
    for (const event of ['message', 'error', 'exit']) thread.removeAllListeners(event)
    thread.unref()
    idle.push(thread)
    return 0
  }
  return thread
}
