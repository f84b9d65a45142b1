const KEY = 'fendles-held-link'

/**
 * A link that was opened while nobody was signed in. It is followed after the next sign-in. Stored in the browser,
 * because signing in can lead through another site and reload the app.
 */
export const pendingLink = {
  read: () => sessionStorage.getItem(KEY),
  hold: (link: string) => sessionStorage.setItem(KEY, link),
  forget: () => sessionStorage.removeItem(KEY),
}
