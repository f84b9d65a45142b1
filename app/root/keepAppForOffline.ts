import type { UpkeepJob } from '../base/library/createPhoneRuntime'
import { whenDownloaded } from '../base/library/whenDownloaded'
import { keepAppFiles } from '../base/platform/offlineStart'

/** Waits for the whole library: its first download needs the browser's few connections more. */
export const keepAppForOffline: UpkeepJob = (client) => whenDownloaded(client, keepAppFiles)
