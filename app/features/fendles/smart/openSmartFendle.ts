import { openPage } from '@fendles/app/base/frame/navigation/openPage'

export const SMART_FENDLES = '/settings/smart-fendles'

export function openSmartFendle(id: string): void {
  openPage(`/settings/smart-fendle/${id}`)
}
