/** For the menu item "Open in browser", which is "Open in Safari" on iPhones. */
export const phoneBrowser = 'browser'
