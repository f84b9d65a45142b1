import { storedId } from './storedId'

export const getInstallId = storedId('fendles.appleCalendar.installId')
