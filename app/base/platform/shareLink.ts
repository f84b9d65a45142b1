import { Share } from 'react-native'

/** False in browsers without a share sheet. */
export const canShare = true

/** Also resolves if the person cancels. */
export async function shareLink(url: string | null, text?: string): Promise<void> {
  await Share.share({ message: [text, url].filter(Boolean).join('\n') })
}
