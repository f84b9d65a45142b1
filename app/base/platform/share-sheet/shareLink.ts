import { Share } from 'react-native'

/** Phones always have a share sheet. `shareLink.web.ts` checks whether the browser has one. */
export const canShare = true

/** Also resolves if the person cancels. */
export async function shareLink(url: string | null, text?: string): Promise<void> {
  await Share.share({ message: [text, url].filter(Boolean).join('\n\n') })
}
