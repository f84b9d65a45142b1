import { openPage } from './openPage'

/** Goes to all that others share with the person. */
export function openSharedWithMe(): void {
  openPage('/shared-with-me')
}
