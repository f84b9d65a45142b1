import { getAuthHeaders } from '../api/authHeaders'
import { fetchForLibrary } from '../api/retiredBuild'
import { API_URL } from '../config/buildConfig'
import { databasePlatform } from '../platform/database/libraryDatabase'
import { olderLibrary } from '../platform/database/olderLibrary'
import { phoneFacts } from '../platform/device-storage/phoneFacts'
import { fileStorage } from '../platform/files/fileStorage'
import { network } from '../platform/network'
import { crashReports } from '../reports/crashReports'
import { createPhoneRuntime, type LibraryDuties, type PhoneRuntime } from './createPhoneRuntime'
import { createLibraryRegistry } from './libraryRegistry'
import { createUnfinishedClearing } from './unfinishedClearing'

export const unfinishedClearing = createUnfinishedClearing(phoneFacts)

let runtime: PhoneRuntime | null = null

/** Called once by the app's root, the only place that knows the background work of every feature. */
export function startPhoneRuntime(duties: LibraryDuties): PhoneRuntime {
  runtime ??= createPhoneRuntime({
    ...duties,
    platform: databasePlatform,
    fileStorage,
    api: { baseUrl: API_URL, getHeaders: getAuthHeaders, fetch: fetchForLibrary },
    network,
    copies: createLibraryRegistry(phoneFacts),
    unfinishedClearing,
    olderLibrary,
    // In development, a change with an undeclared field fails, so that the mistake is noticed.
    dropUnknownFields: !__DEV__,
    onError(source, error) {
      console.warn(`[library] ${source}:`, error)
      crashReports.capture(error, { where: source })
    },
  })
  return runtime
}

export function getPhoneRuntime(): PhoneRuntime {
  if (runtime) return runtime
  throw new Error('The app has not started its phone runtime yet.')
}
