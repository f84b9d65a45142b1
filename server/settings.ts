import { join } from 'node:path'
import type { AiSettings } from './ai/openProvider'

const ROOT = join(import.meta.dirname, '..')

/** What the person who runs the server can set, each through the environment. */
export type Settings = {
  /** Where to listen: 127.0.0.1 is for this machine alone, 0.0.0.0 also for phones around it. */
  host: string
  port: number
  /** Holds everything the server remembers: one database file and the uploaded files. */
  dataFolder: string
  /** The built web app, served beside the API. */
  appFolder: string
  /** Whether a sign-in with a password also asks for a code sent by e-mail. */
  signInCodes: boolean
  /**
   * Whether a change is refused for a field that this server doesn't know, so that a mistake shows
   * while developing. Other versions of the app may send such fields.
   */
  refuseUnknownFields: boolean
  /** Whether each request writes a line to the output, among which codes and addresses are hard to find. */
  log: boolean
  /** Whether a sample library is there to look around in. */
  sample: boolean
  /** Where people open the app, when this server doesn't serve it itself. */
  appUrl: string | null
  /** Where devices reach this server. Without it, each is led to where it asked. */
  publicUrl: string | null
  /** The same for addresses that stay in libraries. Without it, only this machine finds them. */
  lastingUrl: string | null
  /** Sites of this very machine that links may lead to, such as those of tests. */
  ownSites: string[]
  /** A file with films and series, and where they can be watched. */
  films: string | null
  /** A service that finds shops and addresses, with "{q}", "{lat}" and "{lng}" in its address. */
  places: string | null
  /** The model that reads notes of those who allow it. Without one the server has rules of its own. */
  ai: AiSettings | null
  /** The model that writes down what is said in recordings. */
  transcriber: AiSettings | null
  /** The model that knows which texts mean about the same, for searches. */
  embeddings: AiSettings | null
}

export function readSettings(env: Record<string, string | undefined> = process.env): Settings {
  const publicUrl = env.FENDLES_PUBLIC_URL?.replace(/\/+$/, '') ?? null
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
    ownSites: env.FENDLES_OWN_SITES?.split(',') ?? [],
    films: env.FENDLES_FILMS ?? null,
    places: env.FENDLES_PLACES_URL ?? null,
    ai: readAiSettings(env, env.FENDLES_AI_MODEL),
    transcriber: readAiSettings(env, env.FENDLES_AI_TRANSCRIBE_MODEL),
    embeddings: readAiSettings(env, env.FENDLES_AI_EMBEDDINGS_MODEL),
  }
}

function readAiSettings(
  { FENDLES_AI_URL: url, FENDLES_AI_KEY: key }: Record<string, string | undefined>,
  model: string | undefined,
): AiSettings | null {
  return url && key && model ? { url, key, model } : null
}
