import { createListeners } from '@fendles/core/values/createListeners'
import { createWatchedValue } from '@fendles/core/values/createWatchedValue'
import { withResolvers } from '@fendles/core/values/withResolvers'
import type { ActivationSignal } from './activationSignal'

/** Small secrets by name. A locked phone refuses every call. */
export type KeyStore = {
  read(key: string): Promise<string | null>
  write(key: string, text: string): Promise<void>
  remove(key: string): Promise<void>
}

export type StoreEvent =
  | { kind: 'read-failed'; error: unknown; whileActive: boolean }
  | { kind: 'save-held-back'; reason: 'entry-not-seen' | 'write-failed' }
  | { kind: 'held-token-dropped' }

type Ports = { keychain: KeyStore; activation: ActivationSignal; report(event: StoreEvent): void }

/** A credential that could not be stored yet. Undefined: what it replaces was never seen. */
type Held = { token: string; base: string | null | undefined }

export type ClientTokenStore = ReturnType<typeof createClientTokenStore>

/**
 * Keeps the sign-in through the moments when the phone doesn't give it out: reads wait, and what
 * can't be stored is held in memory. It never replaces what another sign-in stored meanwhile.
 */
export function createClientTokenStore({ keychain, activation, report }: Ports) {
  const known = new Map<string, string | null>()
  const held = new Map<string, Held>()
  const retries = createListeners()
  const isBlocked = createWatchedValue(false)
  let blockedReaders = 0

  function tell(event: StoreEvent): void {
    try {
      report(event)
    } catch {
      // A report that can't be made is no reason to lose a sign-in.
    }
  }

  function updateBlocked(): void {
    isBlocked.set(blockedReaders > 0 && activation.isActive())
  }

  async function read(key: string): Promise<string | null> {
    const stored = await keychain.read(key)
    known.set(key, stored)
    return stored
  }

  async function write(key: string, token: string): Promise<void> {
    await keychain.write(key, token)
    known.set(key, token)
  }

  function hold(key: string, entry: Held, reason: 'entry-not-seen' | 'write-failed'): void {
    held.set(key, entry)
    tell({ kind: 'save-held-back', reason })
  }

  async function readUntilAnswered(key: string): Promise<string | null> {
    let hasFailed = false
    let isWaiting = false
    try {
      while (true) {
        // Counted first: a return to the foreground during the read must wake the wait after it.
        const seen = activation.count()
        try {
          return await read(key)
        } catch (error) {
          if (!hasFailed) tell({ kind: 'read-failed', error, whileActive: activation.isActive() })
          hasFailed = true
        }
        const last = known.get(key)
        if (last !== undefined) return last
        if (!isWaiting) blockedReaders += 1
        isWaiting = true
        updateBlocked()
        await nextChance(seen)
      }
    } finally {
      if (isWaiting) {
        blockedReaders -= 1
        updateBlocked()
      }
    }
  }

  async function nextChance(seen: number): Promise<void> {
    const { promise: retried, resolve } = withResolvers<void>()
    const stop = retries.subscribe(resolve)
    await Promise.race([activation.after(seen), retried])
    stop()
  }

  /** Stores a held credential, unless another sign-in was stored in its place meanwhile. */
  async function flushHeld(key: string): Promise<void> {
    const entry = held.get(key)
    if (!entry) return
    let stored: string | null
    try {
      stored = await read(key)
    } catch {
      return
    }
    if (held.get(key) !== entry) return
    if (stored !== null && stored !== entry.token && stored !== entry.base) {
      held.delete(key)
      tell({ kind: 'held-token-dropped' })
      return
    }
    try {
      await write(key, entry.token)
      if (held.get(key) === entry) held.delete(key)
    } catch {
      // It stays in memory until the next time.
    }
  }

  return {
    async getToken(key: string): Promise<string | null> {
      await flushHeld(key)
      return held.get(key)?.token ?? readUntilAnswered(key)
    },

    /** Never fails: what can't be stored now is held. */
    async saveToken(key: string, token: string): Promise<void> {
      if (!known.has(key)) {
        try {
          await read(key)
        } catch {
          hold(key, { token, base: undefined }, 'entry-not-seen')
          return
        }
      }
      const base = known.get(key)
      try {
        await write(key, token)
        held.delete(key)
      } catch {
        hold(key, { token, base }, 'write-failed')
      }
    },

    /** Never fails: what can't be removed now is read again at the next start. */
    async clearToken(key: string): Promise<void> {
      held.delete(key)
      try {
        await keychain.remove(key)
        known.set(key, null)
      } catch {
        known.delete(key)
      }
    },

    /** Waits for as long as the key store refuses and nothing is known of the key. */
    readUntilAnswered,

    retryNow: retries.tell,

    /** Somebody waits in front of an app that can't read their sign-in. */
    isBlocked: isBlocked.get,
    subscribe: isBlocked.subscribe,
  }
}
