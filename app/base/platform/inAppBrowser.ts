import { openBrowserAsync } from 'expo-web-browser'

/** Shows a page over the app, which stays as it is behind it. */
export async function openInAppBrowser(url: string): Promise<void> {
  await openBrowserAsync(url)
}
