import { type ChildProcess, fork } from 'node:child_process'
import { once } from 'node:events'
import { setTimeout as wait } from 'node:timers/promises'
import { createFairQueue } from '../people/createFairQueue'

const IDLE_MS = 30_000
/** The reader ends by itself long before, unless it waits for something that never comes. */
const READER_TIMEOUT_MS = 5 * 60_000

/** What a reader sends back. */
export type ReaderAnswer<Reading> = {
  reading: Reading
  /** It still holds so much memory that the next reading would pay for it. */
  isSpent: boolean
}

/**
 * Reads what came from outside in processes of its own, as `file` says: whatever that does to its
 * reader, the server goes on. Each person has one at a time, so nobody waits for what is slow of
 * somebody else. Null where reading took too much time or memory.
 */
export function createReader<Material extends object, Reading>(file: string) {
  const inTurn = createFairQueue()
  const idle = new Map<ChildProcess, AbortController>()

  function takeReader(): ChildProcess {
    const [known] = idle
    if (!known) {
      const started = startReader(file)
      return started.once('exit', () => idle.delete(started))
    }
    const [reader, closing] = known
    closing.abort()
    idle.delete(reader)
    return reader
  }

  function keepReader(reader: ChildProcess): void {
    const closing = new AbortController()
    idle.set(reader, closing)
    // The server doesn't wait for this when it ends.
    wait(IDLE_MS, null, { ref: false, signal: closing.signal }).then(
      () => {
        // Nobody may take it any more, though it takes a moment to end.
        idle.delete(reader)
        reader.kill('SIGKILL')
      },
      () => {},
    )
  }

  async function read(material: Material, stopped: AbortSignal): Promise<Reading | null> {
    stopped.throwIfAborted()
    const reader = takeReader()
    const end = () => reader.kill('SIGKILL')
    const late = setTimeout(end, READER_TIMEOUT_MS)
    stopped.addEventListener('abort', end)
    const settled = new AbortController()
    const { signal } = settled
    try {
      const answered = once(reader, 'message', { signal }).then(([answer]) => answer)
      const ended = once(reader, 'exit', { signal }).then(() => null)
      reader.send(material)
      const answer: ReaderAnswer<Reading> | null = await Promise.race([answered, ended])
      stopped.throwIfAborted()
      if (!answer) return null
      if (answer.isSpent) end()
      else keepReader(reader)
      return answer.reading
    } catch (error) {
      end()
      throw error
    } finally {
      settled.abort()
      clearTimeout(late)
      stopped.removeEventListener('abort', end)
    }
  }

  return (person: string, material: Material, stopped: AbortSignal): Promise<Reading | null> =>
    inTurn(person, () => read(material, stopped))
}

function startReader(file: string): ChildProcess {
  const started = fork(file, [String(process.pid)], {
    execArgv: ['--import', import.meta.resolve('tsx')],
    // The libraries complain of every odd file.
    stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
    // The other way turns each byte into its digits.
    serialization: 'advanced',
  })
  // Whoever waits for a reading hears of it. One that comes after would end the server.
  started.on('error', () => {})
  // Nor does it keep the server from ending.
  started.unref()
  started.channel?.unref()
  return started
}
