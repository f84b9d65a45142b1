import { openPage } from '@fendles/app/base/frame/navigation/openPage'

/** The page that lists the smart fendles. */
export const SMART_FENDLES = '/settings/smart-fendles'

/** Opens the notes that match a smart fendle. */
export function openSmartFendle(id: string): void {
  openPage(`/settings/smart-fendle/${id}`)
}
