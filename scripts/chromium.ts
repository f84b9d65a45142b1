import { existsSync, mkdirSync, mkdtempSync, readFileSync, renameSync, rmSync } from 'node:fs'
import { createRequire } from 'node:module'
import { dirname, join } from 'node:path'
import chromium from '@sparticuz/chromium'
import {
  type Browser,
  type BrowserContext,
  type BrowserContextOptions,
  type LaunchOptions,
  chromium as playwright,
} from 'playwright-core'

const ONLY_FOR_LINUX =
  'The browser in our packages runs on Linux only. Set CHROMIUM_PATH to a Chromium of this machine.'
const CACHE = join(import.meta.dirname, '../node_modules/.cache')

/**
 * Launches the browser from our dependencies, or the one in CHROMIUM_PATH. It doesn't search for an installed browser:
 * each machine may have another version, so tests could pass on one and fail on another.
 */
export async function launchChromium(): Promise<Browser> {
  const options = await launchOptions()
  return launchWithRetries(() => playwright.launch(options))
}

/** When many browsers start at once, one occasionally crashes, even twice in a row. So this tries three times. */
function launchWithRetries<Started>(launch: () => Promise<Started>): Promise<Started> {
  return launch().catch(launch).catch(launch)
}

/**
 * Launches the browser with a persistent profile in `folder`, like a normal installation. The pages of
 * `launchChromium` are in private mode, where writing files is many times slower.
 */
export async function launchProfile(folder: string): Promise<BrowserContext> {
  return playwright.launchPersistentContext(folder, await launchOptions())
}

export type ProfileOptions = BrowserContextOptions & Pick<LaunchOptions, 'args'>

/** Like `launchProfile`, but for tests: retries after a crash, and accepts options such as the screen size. */
export async function launchTestProfile(
  folder: string,
  options: ProfileOptions,
): Promise<BrowserContext> {
  const all = { ...(await shortLivedOptions()), ...options }
  return launchWithRetries(() => playwright.launchPersistentContext(folder, all))
}

/**
 * Options for pages that are only open briefly. Optimizing their code, cleaning up memory in several threads and
 * running a separate network process would cost more time than it saves.
 */
async function shortLivedOptions(): Promise<LaunchOptions> {
  const { args = [], ...rest } = await launchOptions()
  return { ...rest, args: [...args, SIMPLE_JS_ENGINE, IN_PROCESS_NETWORK] }
}

/**
 * Runs the editor page in a process of its own, as browsers on computers do. Most tests do without, because another
 * process takes a while to start.
 */
export const SEPARATE_EDITOR = { args: ['--no-sandbox', '--site-per-process'] }

const SIMPLE_JS_ENGINE = '--js-flags=--liftoff-only --no-opt --no-maglev --single-threaded-gc'
const IN_PROCESS_NETWORK = '--enable-features=NetworkServiceInProcess2'

/** A simulated microphone and camera that need no permission. */
const FAKE_DEVICES = ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream']

/**
 * Default flags of `@sparticuz/chromium` that we leave out. Playwright sets `headless` itself. The others let pages do
 * more than a normal browser allows.
 */
const UNWANTED_FLAG = /^--(headless|disable-web-security|allow-running-insecure-content)/

async function launchOptions(): Promise<LaunchOptions> {
  const { CHROMIUM_PATH } = process.env
  if (CHROMIUM_PATH) return { executablePath: CHROMIUM_PATH, args: FAKE_DEVICES }
  if (process.platform !== 'linux') throw new Error(ONLY_FOR_LINUX)
  // Turns off WebGL. Without a graphics card, emulating one would take 50% more CPU time.
  chromium.setGraphicsMode = false
  const flags = chromium.args.filter((flag) => !UNWANTED_FLAG.test(flag))
  return { executablePath: await unpackChromium(), args: [...flags, ...FAKE_DEVICES] }
}

/** Unpacks the browser once, before several processes launch it. */
export async function prepareChromium(): Promise<void> {
  if (!process.env.CHROMIUM_PATH && process.platform === 'linux') await unpackChromium()
}

/**
 * Unpacks into a temporary folder and renames it at the end. That way nobody starts a browser that another process is
 * still unpacking, and leftovers from an interrupted run are never used.
 */
async function unpackChromium(): Promise<string> {
  const folder = join(CACHE, `chromium-${chromiumVersion()}`)
  if (!existsSync(folder)) {
    mkdirSync(CACHE, { recursive: true })
    const unpacked = mkdtempSync(`${folder}-`)
    await unpackInto(unpacked)
    try {
      renameSync(unpacked, folder)
    } catch (error) {
      rmSync(unpacked, { recursive: true })
      // If the folder exists now, another process has unpacked the browser first, which is fine.
      if (!existsSync(folder)) throw error
    }
  }
  return join(folder, 'chromium')
}

/** The package always unpacks into the system's temporary folder, so set that to `folder` during the call. */
function unpackInto(folder: string): Promise<string> {
  const { TMPDIR } = process.env
  process.env.TMPDIR = folder
  const unpacking = chromium.executablePath()
  if (TMPDIR === undefined) delete process.env.TMPDIR
  else process.env.TMPDIR = TMPDIR
  return unpacking
}

function chromiumVersion(): string {
  const entry = createRequire(import.meta.url).resolve('@sparticuz/chromium')
  return JSON.parse(readFileSync(join(dirname(entry), '../package.json'), 'utf8')).version
}
