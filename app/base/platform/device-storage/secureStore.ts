import * as SecureStore from 'expo-secure-store'

/** The app can also read these values in the background while the phone is locked. */
const options = {
  keychainService: 'fendles.sign-in.after-first-unlock',
  keychainAccessible: SecureStore.AFTER_FIRST_UNLOCK,
}

/** For values that identify this phone, which mustn't be restored to another one from a backup. */
const deviceOptions = {
  keychainService: 'fendles.device',
  keychainAccessible: SecureStore.AFTER_FIRST_UNLOCK_THIS_DEVICE_ONLY,
}

/** After a restart, all calls fail until the phone is first unlocked. */
export const secureStore = {
  read: (key: string): Promise<string | null> => SecureStore.getItemAsync(key, options),
  write: (key: string, text: string): Promise<void> => SecureStore.setItemAsync(key, text, options),
  remove: (key: string): Promise<void> => SecureStore.deleteItemAsync(key, options),
  readDeviceValue: (key: string): Promise<string | null> =>
    SecureStore.getItemAsync(key, deviceOptions),
  writeDeviceValue: (key: string, text: string): Promise<void> =>
    SecureStore.setItemAsync(key, text, deviceOptions),
  /** In browsers, reports changes made in other windows. */
  subscribe: (_changed: (key: string) => void): void => {},
}
