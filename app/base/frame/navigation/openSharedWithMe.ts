import { router } from 'expo-router'

/** Goes to all that others share with the person. */
export function openSharedWithMe(): void {
  router.push('/shared-with-me')
}
