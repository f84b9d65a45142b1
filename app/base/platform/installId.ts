import { keptId } from './keptId'

/** Tells this install from the person's others. */
export const getInstallId = keptId('fendles.appleCalendar.installId')
