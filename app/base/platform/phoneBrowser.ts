/** What people call the browser that the phone opens links in. */
export const phoneBrowser = 'browser'
