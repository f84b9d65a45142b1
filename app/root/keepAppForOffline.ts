import type { UpkeepJob } from '../base/library/createPhoneRuntime'
import { whenDownloaded } from '../base/library/whenDownloaded'
import { keepAppFiles } from '../base/platform/offlineStart'

/**
 * Waits until the library has been downloaded, because browsers allow only a few connections and the library is more
 * important.
 */
export const keepAppForOffline: UpkeepJob = (client) => whenDownloaded(client, keepAppFiles)
