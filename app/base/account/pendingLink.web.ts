const KEY = 'fendles-held-link'

/** Stored in the browser, because a sign-in can lead through another site and reload the app. */
export const pendingLink = {
  read: () => sessionStorage.getItem(KEY),
  hold: (link: string) => sessionStorage.setItem(KEY, link),
  forget: () => sessionStorage.removeItem(KEY),
}
