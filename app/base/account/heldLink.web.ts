const KEY = 'fendles-held-link'

/** Signing in may lead over another site's page, and back into a new start of the app. */
export const heldLink = {
  read: () => sessionStorage.getItem(KEY),
  hold: (link: string) => sessionStorage.setItem(KEY, link),
  forget: () => sessionStorage.removeItem(KEY),
}
