import { openPage, returnToPage } from './openPage'

/** Goes to the page of a fendle. */
export function openFendle(id: string): void {
  openPage(`/fendle/${id}`)
}

/** The same from within it: back to its page where one came from there, or in place of this page. */
export function returnToFendle(id: string): void {
  returnToPage(`/fendle/${id}`)
}
