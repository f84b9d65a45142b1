import { sourceOf } from '../files/filePicker.web'
import type { IncomingShares } from './incomingSharePort'

// `offline-worker.js` puts what other apps share into this cache, because Fendles may not be open.

const CACHE = 'shared-in'

export const incomingShares: IncomingShares = {
  async waiting() {
    // Without HTTPS, browsers have no cache, and nothing can be shared.
    if (!('caches' in globalThis)) return []
    const kept = await (await caches.open(CACHE)).keys()
    return kept.flatMap(({ url }) => /\/shared-in\/([^/]+)\/$/.exec(url)?.[1] ?? [])
  },

  async read(id) {
    const answer = await caches.match(manifestOf(id), { cacheName: CACHE })
    if (!answer) return null
    const { title, text, url, files } = await answer.json()
    return { title, text, url, files: await Promise.all(files.map(pickedFile)) }
  },

  async remove(id) {
    const cache = await caches.open(CACHE)
    // First, because without it the files are ignored. The app may be closed before all of them are deleted.
    await cache.delete(manifestOf(id))
    const kept = await cache.keys()
    const { pathname } = new URL(manifestOf(id), location.origin)
    const ofShare = kept.filter(({ url }) => new URL(url).pathname.startsWith(pathname))
    await Promise.all(ofShare.map((request) => cache.delete(request)))
  },
}

const manifestOf = (id: string) => `/shared-in/${encodeURIComponent(id)}/`

async function pickedFile({ address, name }: { address: string; name: string }) {
  const answer = await caches.match(address, { cacheName: CACHE })
  if (!answer) throw new Error('A shared file is no longer in the cache.')
  const bytes = await answer.blob()
  return sourceOf(new File([bytes], name, { type: bytes.type }))
}
