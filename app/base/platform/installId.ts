import { storedId } from './storedId'

/** Distinguishes this installation from the person's other devices. */
export const getInstallId = storedId('fendles.appleCalendar.installId')
