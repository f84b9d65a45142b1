import { Worker } from 'node:worker_threads'

const idle: Worker[] = []

/**
 * The sync engine runs each library file in threads of its own, and ends them with it. To start one takes
 * longer than most tests, so here the next library gets it.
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
    // It would hear of no further library.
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
