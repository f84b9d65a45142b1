import { Linking } from 'react-native'

/** Opens a new tab without access to this one. */
export async function openInAppBrowser(url: string): Promise<void> {
  await Linking.openURL(url)
}
