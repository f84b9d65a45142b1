// Lets the app start without a network. It keeps the files of the build and no answers of the server:
// those belong to the person who asked, and another one may sign in here next. It also takes what the
// system's share sheet sends, until the app has it (`incomingShare.web.ts`).

// Written by the build: `build`, which is another text for every build, and `buildFiles`.
importScripts('/offline-files.js')

const files = new Set(self.buildFiles)
const NETWORK_TIMEOUT_MS = 3000

const SHARES = 'shared-in'
/** Nobody may sign in to take them. */
const SHARE_LIFE_MS = 24 * 3600_000

/** Pages that the server makes. */
const SERVER_PAGES = /^\/(auth|files|v1|send)(\/|$)/

self.addEventListener('install', (event) => {
  event.waitUntil(keepBuild().then(() => self.skipWaiting()))
})

self.addEventListener('activate', (event) => {
  event.waitUntil(forgetOldBuilds().then(() => self.clients.claim()))
})

self.addEventListener('fetch', (event) => {
  const { request } = event
  const { origin, pathname } = new URL(request.url)
  if (request.method === 'POST' && origin === location.origin && pathname === '/share') {
    event.respondWith(keepShare(request))
    return
  }
  if (request.method !== 'GET' || origin !== location.origin || SERVER_PAGES.test(pathname)) return
  if (request.mode === 'navigate') event.respondWith(openPage(request))
  else if (files.has(pathname)) event.respondWith(openFile(request))
})

/** One file at a time, as pages need the browser's few connections more. */
async function keepBuild() {
  const kept = await caches.open(self.build)
  for (const file of ['/', ...files]) await kept.add(file)
}

/** Pages that are still open may ask for parts of the build before this one. */
async function forgetOldBuilds() {
  const builds = (await caches.keys()).filter((name) => name !== SHARES)
  await Promise.all(builds.slice(0, -2).map((build) => caches.delete(build)))
}

/**
 * The network first, so that a new build shows at once. One that hardly answers counts as none, and so
 * does one that can only say that the server is down.
 */
async function openPage(request) {
  const answer = fetch(request)
  const kept = await caches.match('/', { cacheName: self.build })
  if (!kept) return answer
  const tooLate = new Promise((resolve) => setTimeout(() => resolve(kept), NETWORK_TIMEOUT_MS))
  const current = answer.then(
    (page) => (page.status < 500 ? page : kept),
    () => kept,
  )
  return Promise.race([current, tooLate])
}

/** Answers with the page that takes the share in. */
async function keepShare(request) {
  const form = await request.formData()
  const shares = await caches.open(SHARES)
  await forgetOldShares(shares)
  const id = `${Date.now()}-${crypto.randomUUID()}`
  const textOf = (name) => String(form.get(name) ?? '')
  // Where no file is shared, one without a name can stand for none.
  const files = form.getAll('files').filter((file) => file instanceof File && file.name !== '')
  const manifest = {
    title: textOf('title'),
    text: textOf('text'),
    url: textOf('url'),
    files: files.map(({ name }, at) => ({ name, address: `/shared-in/${id}/${at}` })),
  }
  for (const [at, { address }] of manifest.files.entries()) {
    await shares.put(address, new Response(files[at]))
  }
  // Last, so that a share without all its files is none.
  await shares.put(`/shared-in/${id}/`, Response.json(manifest))
  return Response.redirect(`/share?id=${id}`, 303)
}

async function forgetOldShares(shares) {
  for (const request of await shares.keys()) {
    const [, sharedAt] = /shared-in\/(\d+)/.exec(request.url) ?? []
    if (Date.now() - Number(sharedAt) > SHARE_LIFE_MS) await shares.delete(request)
  }
}

async function openFile(request) {
  return (await caches.match(request, { ignoreVary: true })) ?? fetch(request)
}
