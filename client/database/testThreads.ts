import { Worker } from 'node:worker_threads'

const idle: Worker[] = []

/**
 * Reuses worker threads between tests, because starting one takes longer than most tests. The sync engine asks for new
 * threads whenever it opens a library file, and terminates them when it closes the file.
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
    // This message makes the thread stop listening, so it couldn't be reused.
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
