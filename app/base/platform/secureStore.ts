import * as SecureStore from 'expo-secure-store'

/** Readable once the phone was unlocked after it started, so also while the app works unseen. */
const options = {
  keychainService: 'fendles.sign-in.after-first-unlock',
  keychainAccessible: SecureStore.AFTER_FIRST_UNLOCK,
}

/** For what names this phone, and so must not come to another one with a backup. */
const deviceOptions = {
  keychainService: 'fendles.device',
  keychainAccessible: SecureStore.AFTER_FIRST_UNLOCK_THIS_DEVICE_ONLY,
}

/** Small secrets in the phone's own key store. Each call fails while that can't be reached. */
export const secureStore = {
  read: (key: string): Promise<string | null> => SecureStore.getItemAsync(key, options),
  write: (key: string, text: string): Promise<void> => SecureStore.setItemAsync(key, text, options),
  remove: (key: string): Promise<void> => SecureStore.deleteItemAsync(key, options),
  readOfDevice: (key: string): Promise<string | null> =>
    SecureStore.getItemAsync(key, deviceOptions),
  writeOfDevice: (key: string, text: string): Promise<void> =>
    SecureStore.setItemAsync(key, text, deviceOptions),
  /** Tells of changes from other windows, which phones don't have. */
  subscribe: (_changed: (key: string) => void): void => {},
}
