import { api } from '../api/api'
import { API_URL } from '../config/buildConfig'
import { appLog } from '../frame/appLog'
import { shareSheet } from '../platform/share-sheet/shareSheet'
import { createDeviceToken } from './createDeviceToken'

/** Lets the share sheet save while the app is closed. Null where sharing opens the app instead. */
export const deviceToken =
  shareSheet &&
  createDeviceToken({
    store: shareSheet.account,
    server: API_URL,
    api,
    report: (error) => appLog.warn('account.device_token', { cause: String(error) }),
  })
