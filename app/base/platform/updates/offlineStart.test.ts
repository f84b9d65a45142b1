import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { runInNewContext } from 'node:vm'
import { expect, test } from 'vitest'

const WORKER = join(import.meta.dirname, '../../../public/offline-worker.js')

test('stores the whole app for offline use, although the connection loses some requests', async () => {
  const stored: string[] = []
  let requests = 0
  const request = () => {
    requests++
    if (requests % 3 !== 0) throw new TypeError('The connection was lost.')
  }
  const cache = {
    put: async (file: string) => stored.push(file),
    add: async ({ url }: { url: string }) => {
      request()
      stored.push(url)
    },
  }
  const installed = new Promise((resolve) => {
    runInNewContext(readFileSync(WORKER, 'utf8'), {
      importScripts() {},
      self: {
        buildFiles: { '/app.js': 'sha256-1', '/worker.js': 'sha256-2' },
        skipWaiting() {},
        addEventListener(name: string, listen: (event: object) => void) {
          if (name === 'install') listen({ waitUntil: resolve })
        },
      },
      caches: { open: async () => cache, match: async () => undefined },
      fetch: async () => {
        request()
        return new Response('<script src="/app.js"></script>')
      },
      Request: class {
        constructor(readonly url: string) {}
      },
      setTimeout: (go: () => void) => go(),
    })
  })
  await installed
  expect(stored).toEqual(['/', '/app.js', '/worker.js'])
})
