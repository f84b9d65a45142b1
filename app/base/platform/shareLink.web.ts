import { openShareSheet } from './openShareSheet.web'

export const canShare = 'share' in navigator

export const shareLink = (url: string): Promise<void> => openShareSheet({ url })
