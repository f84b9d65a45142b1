import type { UpkeepJob } from '../base/library/createPhoneRuntime'
import { whenDownloaded } from '../base/library/whenDownloaded'
import { enableOfflineStart } from '../base/platform/offlineStart'

/**
 * Stores the app's files in the browser, so that it also starts offline. Waits until the library has been downloaded,
 * because browsers only allow a few connections at once and the library is more important.
 */
export const cacheAppForOffline: UpkeepJob = (client) => whenDownloaded(client, enableOfflineStart)
