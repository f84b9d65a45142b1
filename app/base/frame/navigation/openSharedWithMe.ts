import { openPage } from './openPage'

/** Opens the list of everything others share with the person. */
export function openSharedWithMe(): void {
  openPage('/shared-with-me')
}
