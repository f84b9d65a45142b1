/** A link that was opened while nobody was signed in. It is followed after the next sign-in. */
let waitingLink: string | null = null

export const pendingLink = {
  read: () => waitingLink,
  hold(link: string): void {
    waitingLink = link
  },
  forget(): void {
    waitingLink = null
  },
}
