import { router } from 'expo-router'

/** Goes to all that waits for the person's word. */
export function openCatchUp(): void {
  router.push('/catch-up')
}
