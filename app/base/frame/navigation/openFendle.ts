import { openPage } from './openPage'

/** Opens the page of a fendle. */
export function openFendle(id: string): void {
  openPage(`/fendle/${id}`)
}
