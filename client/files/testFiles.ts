import { createReadStream } from 'node:fs'
import {
  copyFile,
  mkdir,
  open,
  readdir,
  readFile,
  rename,
  rm,
  stat,
  writeFile,
} from 'node:fs/promises'
import { request } from 'node:http'
import { dirname, join, relative } from 'node:path'
import { text } from 'node:stream/consumers'
import { pipeline } from 'node:stream/promises'
import { fileURLToPath, pathToFileURL } from 'node:url'
import type { Download, FileStorage, LibraryFiles, Upload, UploadAnswer } from './libraryFiles'

export function testFiles(folder: string): LibraryFiles {
  const pathOf = (path: string) => join(folder, 'files', path)
  const statsOf = (path: string) => stat(pathOf(path)).catch(() => null)

  return {
    async copyIn(path, from, request) {
      await mkdir(dirname(pathOf(path)), { recursive: true })
      const part = `${pathOf(path)}.part`
      if (request) await download(from, part, request)
      else await copyFile(fileURLToPath(from), part)
      await rename(part, pathOf(path))
      return (await stat(pathOf(path))).size
    },

    async write(path, bytes, at) {
      await mkdir(dirname(pathOf(path)), { recursive: true })
      const file = await open(pathOf(path), at === undefined ? 'w' : 'r+')
      await file.write(bytes, 0, bytes.length, at ?? 0)
      await file.close()
    },

    size: async (path) => (await statsOf(path))?.size ?? null,
    readEnd: async (path, length) => (await readFile(pathOf(path))).subarray(-length),
    addressOf: async (path) => ((await statsOf(path)) ? pathToFileURL(pathOf(path)).href : null),
    codesIn: async () => [],
    remove: (path) => rm(pathOf(path), { force: true }),

    async list() {
      const entries = await readdir(pathOf(''), { recursive: true, withFileTypes: true }).catch(
        () => [],
      )
      const files = entries.filter((entry) => entry.isFile())
      return Promise.all(
        files.map(async ({ parentPath, name }) => {
          const file = join(parentPath, name)
          const { size, mtimeMs } = await stat(file)
          return { path: relative(pathOf(''), file), byteSize: size, changedAt: mtimeMs }
        }),
      )
    },

    upload: async (path, upload) => put(pathOf(path), upload),
  }
}

async function download(url: string, to: string, { headers, signal }: Download): Promise<void> {
  const answer = await fetch(url, { headers, signal })
  if (!answer.ok) throw new Error(`The server answered ${answer.status}.`)
  await writeFile(to, new Uint8Array(await answer.arrayBuffer()))
}

/** Node's `fetch` doesn't report upload progress. */
async function put(
  file: string,
  { headers, signal, onProgress, ...upload }: Upload,
): Promise<UploadAnswer> {
  const { url, from } = upload.rest ?? { ...upload, from: 0 }
  const { size } = await stat(file)
  const length = { 'content-length': String(size - from) }
  const sending = request(url, { method: 'PUT', headers: { ...headers, ...length }, signal })
  const answered = new Promise<UploadAnswer>((resolve, reject) => {
    sending.on('error', reject)
    sending.on('response', (response) => {
      text(response).then((body) => resolve({ status: response.statusCode ?? 0, body }), reject)
    })
  })
  let sent = from
  async function* measured(chunks: AsyncIterable<Buffer>) {
    for await (const chunk of chunks) {
      yield chunk
      sent += chunk.length
      onProgress(sent / size)
    }
  }
  // The server may refuse the file early and stop reading.
  pipeline(createReadStream(file, { start: from }), measured, sending).catch(() => {})
  return answered
}

export function testFileStorage(folder: string): FileStorage {
  const accountsFolder = join(folder, 'accounts')
  return {
    of: (account) => testFiles(join(accountsFolder, account)),
    accounts: () => readdir(accountsFolder).catch(() => []),
    removeAll: (account) => rm(join(accountsFolder, account), { recursive: true, force: true }),
  }
}
