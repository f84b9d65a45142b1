import { type ChildProcess, fork } from 'node:child_process'
import { once } from 'node:events'
import { join } from 'node:path'
import { setTimeout as wait } from 'node:timers/promises'
import { type FileReading, type FileToRead, READING_MS } from './fileReading'

const IDLE_MS = 30_000
/** The reader stops by itself before, unless a file holds it up. */
const LONGEST_MS = READING_MS + 30_000

const TOO_MUCH: FileReading = {
  problem: 'Fendles couldn’t read this file. It takes too much time or memory.',
}

let turn: Promise<unknown> = Promise.resolve()
let reader: ChildProcess | null = null
let idle = new AbortController()

/**
 * Reads one file after the other, in a process of its own: whatever a file does to its reader, the
 * server goes on. The process closes when there is nothing to read.
 */
export function readApart(file: FileToRead, stopped: AbortSignal): Promise<FileReading> {
  const reading = turn.then(() => readNow(file, stopped))
  turn = reading.catch(() => {})
  return reading
}

async function readNow(file: FileToRead, stopped: AbortSignal): Promise<FileReading> {
  stopped.throwIfAborted()
  idle.abort()
  reader ??= startReader()
  const current = reader
  const end = () => current.kill('SIGKILL')
  const late = setTimeout(end, LONGEST_MS)
  stopped.addEventListener('abort', end)
  const settled = new AbortController()
  const { signal } = settled
  try {
    const answered = once(current, 'message', { signal }).then(([reading]) => reading)
    const ended = once(current, 'exit', { signal }).then(() => TOO_MUCH)
    current.send(file)
    const reading: FileReading = await Promise.race([answered, ended])
    stopped.throwIfAborted()
    return reading
  } finally {
    settled.abort()
    clearTimeout(late)
    stopped.removeEventListener('abort', end)
    idle = new AbortController()
    // The server doesn't wait for this when it ends.
    wait(IDLE_MS, null, { ref: false, signal: idle.signal }).then(closeReader, () => {})
  }
}

function startReader(): ChildProcess {
  const started = fork(join(import.meta.dirname, 'readerProcess.ts'), [String(process.pid)], {
    execArgv: ['--import', import.meta.resolve('tsx')],
    // The libraries complain of every odd file.
    stdio: ['ignore', 'ignore', 'ignore', 'ipc'],
  })
  started.once('exit', () => {
    if (reader === started) reader = null
  })
  // Whoever waits for a reading hears of it. One that comes after would end the server.
  started.on('error', () => {})
  // Nor does it keep the server from ending.
  started.unref()
  started.channel?.unref()
  return started
}

function closeReader(): void {
  reader?.kill('SIGKILL')
  reader = null
}
