import { type ChildProcess, fork } from 'node:child_process'
import { once } from 'node:events'
import { setTimeout as wait } from 'node:timers/promises'
import { createFairQueue } from '../people/createFairQueue'

const IDLE_TIMEOUT_MS = 30_000
/** Ends a process that hangs. One that uses too much processor time ends itself much earlier. */
const READER_TIMEOUT_MS = 5 * 60_000

export type ReaderAnswer<Reading> = {
  reading: Reading
  /** Whether the process still uses so much memory that it shouldn't be reused. */
  isSpent: boolean
}

/**
 * Reads untrusted files, pages and texts in separate processes that run `file`, so that the server survives whatever
 * happens there. Each person has one reading at a time, so that many files of one person don't hold up those of others.
 * Returns null if the process ended without an answer, usually because the reading took too much time or memory.
 */
export function createReader<Material extends object, Reading>(file: string) {
  const inTurn = createFairQueue()
  const idle = new Map<ChildProcess, AbortController>()

  function takeReader(): ChildProcess {
    const [unused] = idle
    if (!unused) {
      const started = startReader(file)
      return started.once('exit', () => idle.delete(started))
    }
    const [reader, closing] = unused
    closing.abort()
    idle.delete(reader)
    return reader
  }

  function keepReader(reader: ChildProcess): void {
    const closing = new AbortController()
    idle.set(reader, closing)
    wait(IDLE_TIMEOUT_MS, null, { ref: false, signal: closing.signal }).then(
      () => {
        // Removed first, so that nobody reuses the process while it ends.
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
    const timeout = setTimeout(end, READER_TIMEOUT_MS)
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
      clearTimeout(timeout)
      stopped.removeEventListener('abort', end)
    }
  }

  return (person: string, material: Material, stopped: AbortSignal): Promise<Reading | null> =>
    inTurn(person, () => read(material, stopped))
}

function startReader(file: string): ChildProcess {
  const started = fork(file, [String(process.pid)], {
    execArgv: ['--import', import.meta.resolve('tsx')],
    // Ignores the output, because the libraries print warnings for every unusual file.
    stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
    // JSON, the default, would write each byte as digits.
    serialization: 'advanced',
  })
  // Without this listener, an error after `read` has ended would stop the server.
  started.on('error', () => {})
  started.unref()
  started.channel?.unref()
  return started
}
