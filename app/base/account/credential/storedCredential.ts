import { createSerialQueue } from '@fendles/core/values/createSerialQueue'
import { AppState } from 'react-native'
import { secureStore } from '../../platform/device-storage/secureStore'
import { crashReports } from '../../reports/crashReports'
import { createActivationSignal } from './activationSignal'
import { createClientTokenStore, type KeyStore, type StoreEvent } from './clientTokenStore'
import { guardStoredCredential } from './guardStoredCredential'

export const CREDENTIAL_KEY = 'fendles_sign_in'
export const KNOWN_DEVICE_KEY = 'fendles_known_device'
const SERVER_KEY = 'fendles_sign_in_server'

// Some key stores return wrong results for concurrent calls.
const inTurn = createSerialQueue()
const keychain: KeyStore = {
  read: (key) => inTurn(() => secureStore.read(key)),
  write: (key, text) => inTurn(() => secureStore.write(key, text)),
  remove: (key) => inTurn(() => secureStore.remove(key)),
}

export const clientTokenStore = createClientTokenStore({
  keychain,
  activation: createActivationSignal({
    currentState: () => AppState.currentState ?? 'unknown',
    subscribe: (listener) => void AppState.addEventListener('change', listener),
  }),
  report: reportStoreEvent,
})

/** Waits until the phone gives access to the stored sign-in, and removes it if it belongs to another server. */
export async function prepareStoredCredential(server: string): Promise<void> {
  await guardStoredCredential(server, {
    getStoredServer: () => clientTokenStore.readUntilAnswered(SERVER_KEY),
    setStoredServer: (address) => keychain.write(SERVER_KEY, address).catch(() => {}),
    clearCredential: () => clientTokenStore.clearToken(CREDENTIAL_KEY),
  })
  await clientTokenStore.getToken(CREDENTIAL_KEY)
}

function reportStoreEvent(event: StoreEvent): void {
  if (event.kind === 'read-failed') {
    const { error, whileActive } = event
    crashReports.capture(error, { where: 'reading the stored sign-in', whileActive })
    return
  }
  const message =
    event.kind === 'not-saved'
      ? `A sign-in is kept in memory only (${event.reason}); the stored one was left alone`
      : 'A sign-in that could not be stored was dropped; another one was stored meanwhile'
  crashReports.capture(new Error(message), { where: 'storing the sign-in' })
}
