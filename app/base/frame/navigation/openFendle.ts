import { openPage } from './openPage'

/** Goes to the page of a fendle. */
export function openFendle(id: string): void {
  openPage(`/fendle/${id}`)
}
