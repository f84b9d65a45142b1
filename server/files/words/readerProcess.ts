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
  setInterval(() => {
    const isTooMuch = process.memoryUsage.rss() > ${MOST_BYTES}
    if (isTooMuch || process.ppid !== ${Number(process.argv[2])}) process.kill(process.pid, 'SIGKILL')
  }, 100)`
new Worker(watch, { eval: true, execArgv: [] }).unref()

// Ctrl+C reaches this process too. The server ends it then, else the file would seem to have done so.
process.on('SIGINT', () => {}).on('SIGTERM', () => {})

process.on('message', async (file: FileToRead) => {
  process.send?.(await readFile(file))
})
