import { join } from 'node:path'
import type { AiSettings } from './ai/openProvider'

const ROOT = join(import.meta.dirname, '..')
const END_SLASH = /\/+$/

export type Settings = {
  /** The address to listen on: 127.0.0.1 for this machine only, 0.0.0.0 also for phones in the same network. */
  host: string
  port: number
  dataFolder: string
  /** The folder with the built web app, which is served next to the API. */
  appFolder: string
  /** Whether a sign-in with a password also asks for a code, which the server prints. */
  signInCodes: boolean
  /**
   * Whether to refuse changes with fields that this server doesn't know, so that mistakes are noticed during
   * development. Otherwise off, because other versions of the app may send such fields.
   */
  refuseUnknownFields: boolean
  /** Whether to log every request. Off by default, because sign-in codes in the same log would be hard to find. */
  log: boolean
  /** Whether to create the sample library. Signing in is then easier on this machine (`needsNoProof`). */
  sample: boolean
  /** The address of the app, if this server doesn't serve it itself. */
  appUrl: string | null
  /** The address at which devices reach this server. If null, each device keeps using the address it has called. */
  publicUrl: string | null
  /**
   * The server's address in stored links, such as those to pictures. If there is no `publicUrl`, `startServer` uses an
   * address that only works on this machine.
   */
  lastingUrl: string | null
  /** The addresses or networks of reverse proxies. Only these are trusted to say who a request comes from. */
  proxies: string[]
  /** Websites on this machine that the server may read although they aren't public, such as those of tests. */
  ownSites: string[]
  /** The path of a file with films and series, and where to watch them. */
  films: string | null
  /** The URL of a service that finds shops and addresses, with the placeholders "{q}", "{lat}" and "{lng}". */
  places: string | null
  /** The model that reads the notes of people who allow it. If null, the server only uses rules. */
  ai: AiSettings | null
  transcriber: AiSettings | null
  /** The embedding model for searches by meaning. */
  embeddings: AiSettings | null
}

export function readSettings(env: Record<string, string | undefined> = process.env): Settings {
  const publicUrl = env.FENDLES_PUBLIC_URL?.replace(END_SLASH, '') ?? null
  return {
    host: env.FENDLES_HOST ?? '127.0.0.1',
    port: Number(env.FENDLES_PORT ?? 4040),
    dataFolder: env.FENDLES_DATA ?? join(ROOT, '.fendles'),
    appFolder: env.FENDLES_APP ?? join(ROOT, 'app/dist'),
    signInCodes: env.FENDLES_SIGN_IN_CODES === '1',
    refuseUnknownFields: env.FENDLES_REFUSE_UNKNOWN_FIELDS === '1',
    log: env.FENDLES_LOG === '1',
    sample: env.FENDLES_SAMPLE === '1',
    appUrl: env.FENDLES_APP_URL ?? null,
    publicUrl,
    lastingUrl: publicUrl,
    proxies: listOf(env.FENDLES_PROXIES),
    ownSites: listOf(env.FENDLES_OWN_SITES).map((site) => site.replace(END_SLASH, '')),
    films: env.FENDLES_FILMS ?? null,
    places: env.FENDLES_PLACES_URL ?? null,
    ai: readAiSettings(env, env.FENDLES_AI_MODEL),
    transcriber: readAiSettings(env, env.FENDLES_AI_TRANSCRIBE_MODEL),
    embeddings: readAiSettings(env, env.FENDLES_AI_EMBEDDINGS_MODEL),
  }
}

const listOf = (setting = ''): string[] => setting.match(/[^\s,]+/g) ?? []

function readAiSettings(
  { FENDLES_AI_URL: url, FENDLES_AI_KEY: key }: Record<string, string | undefined>,
  model: string | undefined,
): AiSettings | null {
  return url && key && model ? { url, key, model } : null
}
