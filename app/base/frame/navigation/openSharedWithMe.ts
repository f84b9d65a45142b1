import { openPage } from './openPage'

export function openSharedWithMe(): void {
  openPage('/shared-with-me')
}
