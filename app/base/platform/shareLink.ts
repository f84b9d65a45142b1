import { Share } from 'react-native'

/** Some browsers have no way to hand something on. */
export const canShare = true

/** Resolves as well when the person shares it with nobody after all. */
export async function shareLink(url: string | null, text?: string): Promise<void> {
  await Share.share({ message: [text, url].filter(Boolean).join('\n') })
}
