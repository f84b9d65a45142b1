import { openBrowserAsync } from 'expo-web-browser'

/** Opens a web page in a browser above the app. */
export async function openInAppBrowser(url: string): Promise<void> {
  await openBrowserAsync(url)
}
