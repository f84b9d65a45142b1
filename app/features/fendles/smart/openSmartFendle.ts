import { router } from 'expo-router'

/** The page that lists them. */
export const SMART_FENDLES = '/settings/smart-fendles'

/** Goes to the notes that a smart fendle finds. */
export function openSmartFendle(id: string): void {
  router.push(`/settings/smart-fendle/${id}`)
}
