import { Linking } from 'react-native'

/** Opens a tab that can't reach back into this one. */
export async function openInAppBrowser(url: string): Promise<void> {
  await Linking.openURL(url)
}
