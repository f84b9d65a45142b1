import { createListeners } from '@fendles/core/values/createListeners'
import { createObservableValue } from '@fendles/core/values/createObservableValue'
import { withResolvers } from '@fendles/core/values/withResolvers'
import type { ActivationSignal } from './activationSignal'

/** The phone's secure storage. After a phone restart, every call fails until the first unlock. */
export type KeyStore = {
  read(key: string): Promise<string | null>
  write(key: string, text: string): Promise<void>
  remove(key: string): Promise<void>
}

export type StoreEvent =
  | { kind: 'read-failed'; error: unknown; whileActive: boolean }
  | { kind: 'not-saved'; reason: 'entry-not-seen' | 'write-failed' }
  | { kind: 'unsaved-token-dropped' }

type Ports = { keychain: KeyStore; activation: ActivationSignal; report(event: StoreEvent): void }

/** A token that is kept in memory until it can be stored. `replaces` is the stored one, or undefined if it was never read. */
type UnsavedToken = { token: string; replaces: string | null | undefined }

export type ClientTokenStore = ReturnType<typeof createClientTokenStore>

/**
 * Preserves the sign-in while the phone's key store is locked: reads wait, and writes are kept in memory. Never
 * overwrites a credential that was stored by another sign-in in the meantime.
 */
export function createClientTokenStore({ keychain, activation, report }: Ports) {
  const lastStored = new Map<string, string | null>()
  const unsaved = new Map<string, UnsavedToken>()
  const retries = createListeners()
  const isBlocked = createObservableValue(false)
  let blockedReaders = 0

  function tell(event: StoreEvent): void {
    try {
      report(event)
    } catch {
      // A failed report mustn't affect the sign-in.
    }
  }

  function updateBlocked(): void {
    isBlocked.set(blockedReaders > 0 && activation.isActive())
  }

  async function read(key: string): Promise<string | null> {
    const stored = await keychain.read(key)
    lastStored.set(key, stored)
    return stored
  }

  async function write(key: string, token: string): Promise<void> {
    await keychain.write(key, token)
    lastStored.set(key, token)
  }

  async function readUntilAnswered(key: string): Promise<string | null> {
    let hasFailed = false
    let isWaiting = false
    try {
      while (true) {
        // If the app returns to the foreground during the attempt, the wait below ends at once.
        const lastCount = activation.count()
        try {
          return await read(key)
        } catch (error) {
          if (!hasFailed) tell({ kind: 'read-failed', error, whileActive: activation.isActive() })
          hasFailed = true
        }
        const last = lastStored.get(key)
        if (last !== undefined) return last
        if (!isWaiting) blockedReaders += 1
        isWaiting = true
        updateBlocked()
        await nextChance(lastCount)
      }
    } finally {
      if (isWaiting) {
        blockedReaders -= 1
        updateBlocked()
      }
    }
  }

  async function nextChance(lastCount: number): Promise<void> {
    const { promise: retried, resolve } = withResolvers<void>()
    const stop = retries.subscribe(resolve)
    await Promise.race([activation.after(lastCount), retried])
    stop()
  }

  async function saveUnsaved(key: string): Promise<void> {
    const entry = unsaved.get(key)
    if (!entry) return
    let stored: string | null
    try {
      stored = await read(key)
    } catch {
      return
    }
    if (unsaved.get(key) !== entry) return
    if (stored !== null && stored !== entry.token && stored !== entry.replaces) {
      unsaved.delete(key)
      tell({ kind: 'unsaved-token-dropped' })
      return
    }
    try {
      await write(key, entry.token)
      if (unsaved.get(key) === entry) unsaved.delete(key)
    } catch {
      // The value stays in memory until the next attempt.
    }
  }

  return {
    async getToken(key: string): Promise<string | null> {
      await saveUnsaved(key)
      return unsaved.get(key)?.token ?? readUntilAnswered(key)
    },

    /** Never throws. If storing fails, the value is kept in memory. */
    async saveToken(key: string, token: string): Promise<void> {
      if (!lastStored.has(key)) {
        try {
          await read(key)
        } catch {
          unsaved.set(key, { token, replaces: undefined })
          tell({ kind: 'not-saved', reason: 'entry-not-seen' })
          return
        }
      }
      const replaces = lastStored.get(key)
      try {
        await write(key, token)
        unsaved.delete(key)
      } catch {
        unsaved.set(key, { token, replaces })
        tell({ kind: 'not-saved', reason: 'write-failed' })
      }
    },

    /** Never throws. If removing fails, later calls of `getToken` return the old value again. */
    async clearToken(key: string): Promise<void> {
      unsaved.delete(key)
      try {
        await keychain.remove(key)
        lastStored.set(key, null)
      } catch {
        lastStored.delete(key)
      }
    },

    readUntilAnswered,

    retryNow: retries.tell,

    isBlocked: isBlocked.get,
    subscribe: isBlocked.subscribe,
  }
}
