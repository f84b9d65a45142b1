import { router } from 'expo-router'

/** Goes to the page of a fendle. */
export function openFendle(id: string): void {
  router.push(`/fendle/${id}`)
}

/** The same from within it: back to its page where one came from there, or in place of this page. */
export function returnToFendle(id: string): void {
  router.dismissTo(`/fendle/${id}`)
}
