import { storedId } from './storedId'

/**
 * Identifies this installation of the app. The server uses it to tell a person's devices apart: which one reads the
 * phone's calendar, which ones get notifications, and which one started a cooking timer.
 */
export const getInstallId = storedId('fendles.appleCalendar.installId')
