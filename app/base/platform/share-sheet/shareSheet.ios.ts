import { Directory, File, Paths } from 'expo-file-system'
import * as SecureStore from 'expo-secure-store'
import type { ShareSheetPort } from './shareSheetPort'

// `share-extension/SaveShareController.swift` uses the same keychain service and folder.

/** Defined in `app.json`. It is also the keychain's access group. */
const APP_GROUP = 'group.app.fendles'
const KEY = 'share-sheet-account'
const options: SecureStore.SecureStoreOptions = {
  keychainService: 'fendles.share-sheet',
  keychainAccessible: SecureStore.AFTER_FIRST_UNLOCK_THIS_DEVICE_ONLY,
  accessGroup: APP_GROUP,
}

export const shareSheet: ShareSheetPort | null = {
  account: {
    read: () => SecureStore.getItemAsync(KEY, options),
    write: (text) => SecureStore.setItemAsync(KEY, text, options),
    remove: () => SecureStore.deleteItemAsync(KEY, options),
  },

  async readSaved() {
    const folder = savedShares()
    const entries = folder.exists ? folder.list() : []
    // Files that the share sheet is still writing have a different extension.
    const files = entries.filter((entry) => entry instanceof File && entry.extension === '.json')
    return Promise.all(
      files.map(async ({ name }) => ({ name, text: await new File(folder, name).text() })),
    )
  },

  removeSaved: (name) => new File(savedShares(), name).delete(),
}

function savedShares(): Directory {
  const container = Paths.appleSharedContainers[APP_GROUP]
  if (!container) throw new Error(`This build has no access to the app group ${APP_GROUP}.`)
  return new Directory(container, 'saved-shares')
}
