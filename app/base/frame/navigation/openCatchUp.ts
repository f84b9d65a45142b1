import { openPage } from './openPage'

/** Opens the page with everything that needs the person's decision. */
export function openCatchUp(): void {
  openPage('/catch-up')
}
