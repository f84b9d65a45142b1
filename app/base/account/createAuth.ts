import { refusalCode } from '@fendles/client/sync/refusalCode'
import { createListeners } from '@fendles/core/values/createListeners'
import { parsedJson } from '@fendles/core/values/parsedJson'
import {
  ACCOUNT_DELETED_CODE,
  type SessionToken,
  type SignedInPerson,
  type SignInAnswer,
  signedInPersonSchema,
} from '@fendles/core/wire/signIn'
import { SIGNED_OUT_CODE } from '@fendles/core/wire/syncToken'
import { z } from 'zod'
import { ApiError } from '../api/ApiError'
import type { AuthService } from './authService'
import type { ClientTokenStore } from './credential/clientTokenStore'

/** Kept whole, so that the app knows without a network who is signed in. */
const credentialSchema = z.object({
  /** The secret that this device trades for tokens. It must not be logged. */
  session: z.string().min(1),
  person: signedInPersonSchema,
})

type Credential = z.infer<typeof credentialSchema>

type CompleteSignIn = Extract<SignInAnswer, { status: 'complete' }>

type Ports = {
  service: Pick<AuthService, 'token' | 'signOut'>
  store: Pick<ClientTokenStore, 'getToken' | 'saveToken' | 'clearToken'>
  keys: { credential: string; knownDevice: string }
  report(error: unknown): void
}

export type Auth = ReturnType<typeof createAuth>

/** Who is signed in on this device, and the tokens that prove it to the server. */
export function createAuth({ service, store, keys, report }: Ports) {
  const listeners = createListeners()
  const deletions = createListeners()
  let credential: Credential | null = null
  let tokens: Tokens | null = null

  function publish(next: Credential | null): void {
    if (next?.session === credential?.session) return
    credential = next
    tokens = next && tokensFor(next.session)
    listeners.tell()
  }

  function tokensFor(session: string): Tokens {
    return tokensOf(session, service, () => {
      // An answer that comes late must not take the library of whoever signed in since.
      if (credential?.session === session) deletions.tell()
    })
  }

  async function forget(session: string): Promise<void> {
    if (credential?.session !== session) return
    await store.clearToken(keys.credential)
    publish(null)
  }

  return {
    getPerson: (): SignedInPerson | null => credential?.person ?? null,
    getSession: (): string | null => credential?.session ?? null,

    subscribe: listeners.subscribe,

    /** Hears that the person's account was deleted on another device. */
    subscribeDeleted: deletions.subscribe,

    /** Reads who is signed in: when the app starts, and when another window changed it. */
    async load(): Promise<void> {
      publish(readCredential(await store.getToken(keys.credential)))
    },

    async signIn({ session, person, knownDevice }: CompleteSignIn): Promise<void> {
      const last = credential
      await store.saveToken(keys.knownDevice, knownDevice)
      await store.saveToken(keys.credential, JSON.stringify({ session, person }))
      publish({ session, person })
      // Left over from a switch of accounts, or from a sign-out that never reached the server.
      if (last) service.signOut(last.session).catch(report)
    },

    /** Fails when the server can't be told, as the session would live on there. */
    async signOut(): Promise<void> {
      if (!credential) return
      const { session } = credential
      await service.signOut(session)
      await forget(session)
    },

    /** Signs out on this device alone. */
    forget,

    /** Null when nobody is signed in, or when the server has ended the session. */
    getToken: async (): Promise<string | null> => (await tokens?.get()) ?? null,

    /** The server refuses the last token, so it isn't shown again. */
    dropToken: (): void => tokens?.drop(),

    /** Asks the server at once whether the session still holds. */
    async checkSession(): Promise<void> {
      if (credential) tokens = tokensFor(credential.session)
      await tokens?.get()
    },

    /** Goes along with the next sign-in: strangers' wrong guesses then hold nobody up here. */
    knownDevice: async () => (await store.getToken(keys.knownDevice)) ?? undefined,
  }
}

/** The device's clock may be wrong, or set meanwhile, so a token isn't trusted to its last minute. */
const TOKEN_REUSE_MS = 5 * 60_000
const TOKEN_MARGIN_MS = 30_000

type Tokens = { get(): Promise<string | null>; drop(): void }

/** One token at a time, asked for anew when it has grown old. */
function tokensOf(session: string, service: Ports['service'], tellDeleted: () => void): Tokens {
  let last: (SessionToken & { askedAt: number }) | null = null
  let asking: Promise<string | null> | null = null
  let hasEnded = false

  async function ask(): Promise<string | null> {
    const askedAt = performance.now()
    try {
      last = { ...(await service.token(session)), askedAt }
      return last.token
    } catch (error) {
      const code = error instanceof ApiError ? refusalCode(error.body) : null
      if (code !== SIGNED_OUT_CODE && code !== ACCOUNT_DELETED_CODE) throw error
      // The person stays signed in here until they sign out: nobody loses the page they write on.
      hasEnded = true
      if (code === ACCOUNT_DELETED_CODE) tellDeleted()
      return null
    } finally {
      asking = null
    }
  }

  return {
    async get() {
      if (hasEnded) return null
      const isFresh =
        last !== null &&
        performance.now() - last.askedAt < TOKEN_REUSE_MS &&
        Date.now() < Date.parse(last.expiresAt) - TOKEN_MARGIN_MS
      if (last && isFresh) return last.token
      asking ??= ask()
      return asking
    },
    drop() {
      last = null
    },
  }
}

function readCredential(text: string | null): Credential | null {
  return credentialSchema.safeParse(parsedJson(text)).data ?? null
}
