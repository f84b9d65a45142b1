/** A link that was opened while nobody was signed in. It is followed after the next sign-in. */
let held: string | null = null

export const heldLink = {
  read: () => held,
  hold(link: string): void {
    held = link
  },
  forget(): void {
    held = null
  },
}
