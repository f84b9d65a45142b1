export const phoneBrowser = 'Safari'
