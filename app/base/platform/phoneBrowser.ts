/** The name of the browser in which the phone opens links. */
export const phoneBrowser = 'browser'
