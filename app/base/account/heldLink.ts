/** A link that came while nobody was signed in. It opens once somebody is. */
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
