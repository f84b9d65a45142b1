// Lets the app start without a network. It keeps the files of the build and nothing else: what the
// server answers belongs to the person who asked, and another one may sign in here next.

// Written by the build: `build`, which is another text for every build, and `buildFiles`.
importScripts('/offline-files.js')

const files = new Set(self.buildFiles)
const PATIENCE_MS = 3000

/** Pages that the server makes. */
const SERVER_PAGES = /^\/(auth|files|v1)\//

self.addEventListener('install', (event) => {
  event.waitUntil(keepBuild().then(() => self.skipWaiting()))
})

self.addEventListener('activate', (event) => {
  event.waitUntil(forgetOldBuilds().then(() => self.clients.claim()))
})

self.addEventListener('fetch', (event) => {
  const { request } = event
  const { origin, pathname } = new URL(request.url)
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
  const builds = await caches.keys()
  await Promise.all(builds.slice(0, -2).map((build) => caches.delete(build)))
}

/** The network first, so that a new build shows at once. A network that hardly answers counts as none. */
async function openPage(request) {
  const answer = fetch(request)
  const kept = await caches.match('/', { cacheName: self.build })
  if (!kept) return answer
  const tooLate = new Promise((resolve) => setTimeout(() => resolve(kept), PATIENCE_MS))
  return Promise.race([answer.catch(() => kept), tooLate])
}

async function openFile(request) {
  return (await caches.match(request, { ignoreVary: true })) ?? fetch(request)
}
