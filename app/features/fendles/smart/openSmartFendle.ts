import { openPage } from '@fendles/app/base/frame/navigation/openPage'

/** The page that lists them. */
export const SMART_FENDLES = '/settings/smart-fendles'

/** Goes to the notes that a smart fendle finds. */
export function openSmartFendle(id: string): void {
  openPage(`/settings/smart-fendle/${id}`)
}
