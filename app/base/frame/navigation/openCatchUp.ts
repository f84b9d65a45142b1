import { openPage } from './openPage'

/** Goes to all that waits for the person's word. */
export function openCatchUp(): void {
  openPage('/catch-up')
}
