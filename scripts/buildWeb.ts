import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import {
  cpSync,
  existsSync,
  globSync,
  readFileSync,
  rmSync,
  statSync,
  writeFileSync,
} from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import { gzipSync } from 'node:zlib'
import { buildSync } from 'esbuild'
import { buildEditorPage } from './buildEditorPage'
import { buildWorldMap } from './buildWorldMap'
import { listOfflineFiles } from './offlineFiles'

const ROOT = join(import.meta.dirname, '..')
const SOURCES = [
  '{core,client,design,app}/**/*.{ts,tsx,js,json,css,png,svg,html}',
  'package-lock.json',
]

type WebBuild = { folder: string; settings: Record<string, string> }

/** For servers with the sample library, which run on a developer's own machine. */
const SAMPLE_SETTINGS = {
  EXPO_PUBLIC_BOOK_PAGES_URL: '/sample-site',
  EXPO_PUBLIC_BOOKSHOP_URLS: '/sample-site/bookshop',
  EXPO_PUBLIC_BOOK_STORE_URLS: '/sample-site/bookshop',
  EXPO_PUBLIC_FILM_PAGES_URL: '/sample-site',
  EXPO_PUBLIC_MAP_PAGES_URL: '/sample-site/map.html?q={q}',
  EXPO_PUBLIC_SUPPORT_EMAIL: 'support@example.org',
  EXPO_PUBLIC_DEV_SIGN_IN: '1',
}

export const RELEASE_BUILD: WebBuild = { folder: join(ROOT, 'app/dist'), settings: {} }
export const SAMPLE_BUILD: WebBuild = { ...RELEASE_BUILD, settings: SAMPLE_SETTINGS }
export const TEST_BUILD: WebBuild = {
  folder: join(ROOT, 'app/dist-test'),
  settings: { ...SAMPLE_SETTINGS, EXPO_PUBLIC_DEV_PAGES: '1' },
}

/** Builds the app for browsers, unless neither its code nor its settings have changed since the last time. */
export function buildWeb({ folder, settings }: WebBuild): void {
  const env = { ...settings, ...process.env, ...OFFLINE }
  const stampFile = join(folder, '.stamp')
  const stamp = stampOf(env)
  if (existsSync(stampFile) && readFileSync(stampFile, 'utf8') === stamp) return

  console.log('Building the app. This takes about a minute.')
  copyWorkers()
  buildWorldMap()
  buildEditorPage()
  rmSync(folder, { recursive: true, force: true })
  const options = ['--platform', 'web', '--no-minify', '--output-dir', folder]
  const run = spawnSync('npx', ['expo', 'export', ...options], {
    cwd: join(ROOT, 'app'),
    env,
    encoding: 'utf8',
  })
  if (run.status !== 0) throw new Error(`The web app did not build.\n${run.stdout}${run.stderr}`)
  minifyScripts(join(folder, '_expo'))
  listOfflineFiles(folder)
  compressFiles(folder)
  writeFileSync(stampFile, stamp)
}

/** Takes a few seconds. Expo's own minifier would take a quarter of the whole build. */
function minifyScripts(folder: string): void {
  buildSync({
    entryPoints: globSync('**/*.js', { cwd: folder }),
    absWorkingDir: folder,
    outdir: folder,
    outbase: folder,
    allowOverwrite: true,
    minify: true,
  })
}

/** Compresses the app's code to a quarter of its size, which saves most of a minute on slow networks. */
function compressFiles(folder: string): void {
  for (const file of globSync('**/*.{js,mjs,json,html,wasm}', { cwd: folder })) {
    const path = join(folder, file)
    writeFileSync(`${path}.gz`, gzipSync(readFileSync(path)))
  }
}

/** Prevents the app's tools from using the network or asking questions in the terminal. */
export const OFFLINE = { CI: '1', EXPO_OFFLINE: '1', EXPO_NO_TELEMETRY: '1' }

/** Copies the scripts of web workers and their data, which must be separate files next to the bundles. */
export function copyWorkers(): void {
  const { resolve } = createRequire(import.meta.url)
  const copy = (name: string, files: string) => {
    const target = join(ROOT, 'app/public', name)
    rmSync(target, { recursive: true, force: true })
    cpSync(files, target, { recursive: true, filter: (file) => !file.endsWith('.map') })
  }
  copy('@powersync', dirname(resolve('@powersync/web/bundled_worker')))
  copy('@pdf/pdf.worker.min.mjs', resolve('pdfjs-dist/build/pdf.worker.min.mjs'))
  for (const data of ['cmaps', 'standard_fonts', 'wasm', 'iccs']) {
    copy(`@pdf/${data}`, join(dirname(resolve('pdfjs-dist/package.json')), data))
  }
  const libheif = dirname(resolve('libheif-js/libheif-wasm/libheif-bundle.js'))
  for (const file of ['libheif-bundle.js', 'LICENSE']) copy(`@heic/${file}`, join(libheif, file))
  buildSync({
    entryPoints: {
      '@codes/codeWorker': join(ROOT, 'app/base/platform/qr-codes/codeWorker.ts'),
      '@heic/heicWorker': join(ROOT, 'app/base/platform/files/heicWorker.ts'),
    },
    bundle: true,
    minify: true,
    outdir: join(ROOT, 'app/public'),
  })
}

function stampOf(env: Record<string, string | undefined>): string {
  const hash = createHash('sha256')
  for (const name of Object.keys(env).sort()) {
    if (name.startsWith('EXPO_PUBLIC_')) hash.update(`${name}=${env[name]}\n`)
  }
  const skip = /node_modules|\/dist|public\/@|\.test\.|\/(ios|android)\//
  for (const file of globSync(SOURCES, { cwd: ROOT }).sort()) {
    if (skip.test(file)) continue
    const { mtimeMs, size } = statSync(join(ROOT, file))
    hash.update(`${file}:${mtimeMs}:${size}\n`)
  }
  return hash.digest('hex')
}
