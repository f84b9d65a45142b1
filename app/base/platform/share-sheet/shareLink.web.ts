import { openShareSheet } from './openShareSheet.web'

export const canShare = 'share' in navigator

export const shareLink = (url: string | null, text?: string): Promise<void> =>
  openShareSheet({ text, url: url ?? undefined })
