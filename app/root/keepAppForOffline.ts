import type { UpkeepJob } from '../library/createPhoneRuntime'
import { whenDownloaded } from '../library/whenDownloaded'
import { keepAppFiles } from '../platform/offlineStart'

/** Waits for the whole library: its first download needs the browser's few connections more. */
export const keepAppForOffline: UpkeepJob = (client) => whenDownloaded(client, keepAppFiles)
