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
 * The browser inside our dependencies, or the one that CHROMIUM_PATH names. Never one that happens
 * to be installed: tests would pass here and fail elsewhere.
 */
export async function launchChromium(): Promise<Browser> {
  const options = await launchOptions()
  return started(() => playwright.launch(options))
}

/** Among many that start at once, one crashes now and then, also twice in a row. */
function started<Started>(launch: () => Promise<Started>): Promise<Started> {
  return launch().catch(launch).catch(launch)
}

/**
 * The browser with a profile in `folder`, as people have it. Every page of `launchChromium` is
 * private, and private pages write their files many times more slowly.
 */
export async function launchProfile(folder: string): Promise<BrowserContext> {
  return playwright.launchPersistentContext(folder, await launchOptions())
}

/** The same for a test, with its own screen and settings. */
export async function launchTestProfile(
  folder: string,
  options: BrowserContextOptions,
): Promise<BrowserContext> {
  const all = { ...(await shortLived()), ...options }
  return started(() => playwright.launchPersistentContext(folder, all))
}

/**
 * For pages that live shortly. To compile what runs often anew, for speed, takes them more time than it
 * gives, and so do several threads that clean up, and a process of its own for the network.
 */
async function shortLived(): Promise<LaunchOptions> {
  const { args = [], ...rest } = await launchOptions()
  return { ...rest, args: [...args, SHORT_LIVED_CODE, NETWORK_WITHIN] }
}

const SHORT_LIVED_CODE = '--js-flags=--liftoff-only --no-opt --no-maglev --single-threaded-gc'
const NETWORK_WITHIN = '--enable-features=NetworkServiceInProcess2'

/** A microphone that beeps and a camera with a picture of its own, which nobody has to allow. */
const FAKE_DEVICES = ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream']

/** All but the first let pages do what no person's browser allows them. */
const UNWANTED_FLAG = /^--(headless|disable-web-security|allow-running-insecure-content)/

async function launchOptions(): Promise<LaunchOptions> {
  const { CHROMIUM_PATH } = process.env
  if (CHROMIUM_PATH) return { executablePath: CHROMIUM_PATH, args: FAKE_DEVICES }
  if (process.platform !== 'linux') throw new Error(ONLY_FOR_LINUX)
  // Without a graphics card, one that is only imitated costs half as much processor time again.
  chromium.setGraphicsMode = false
  const flags = chromium.args.filter((flag) => !UNWANTED_FLAG.test(flag))
  return { executablePath: await unpackChromium(), args: [...flags, ...FAKE_DEVICES] }
}

/** Does once, before several start browsers, what each would otherwise do. */
export async function prepareChromium(): Promise<void> {
  if (!process.env.CHROMIUM_PATH && process.platform === 'linux') await unpackChromium()
}

/**
 * The folder gets its name only when all is in it. So nobody starts what another still unpacks, and
 * what an interrupted run left behind is never used.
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
      // Another was faster.
      if (!existsSync(folder)) throw error
    }
  }
  return join(folder, 'chromium')
}

/** The package knows no folder but the system's temporary one, and asks for it right when called. */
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
