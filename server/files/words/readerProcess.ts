import { setPriority } from 'node:os'
import { Worker } from 'node:worker_threads'
import type { FileToRead } from './fileReading'
import { readFile } from './readFile'

const MOST_BYTES = 1.5 * 1024 ** 3

// Answering people comes first.
setPriority(10)

// A small file can unfold to any size, and while it does, only another thread still runs. It also
// ends what a server left behind that was itself ended.
const watch = `
  const parent = process.ppid
  setInterval(() => {
    const isTooMuch = process.memoryUsage.rss() > ${MOST_BYTES}
    if (isTooMuch || process.ppid !== parent) process.kill(process.pid, 'SIGKILL')
  }, 100)`
new Worker(watch, { eval: true, execArgv: [] }).unref()

// What stops the server stops this process too, as if the file had ended it. The server tells.
process.on('SIGINT', () => {}).on('SIGTERM', () => {})

process.on('message', async (file: FileToRead) => {
  process.send?.(await readFile(file))
})
