import { keptId } from './keptId'

/** Distinguishes this installation from the person's other devices. */
export const getInstallId = keptId('fendles.appleCalendar.installId')
