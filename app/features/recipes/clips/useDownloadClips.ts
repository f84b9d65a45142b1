import { appLog } from '@fendles/app/base/frame/appLog'
import { useClient } from '@fendles/app/base/library/useClient'
import { useOnline } from '@fendles/app/base/platform/useOnline'
import { useEffect, useEffectEvent } from 'react'
import { downloadClip } from './clipAddress'
import type { StepClip } from './stepClip'

/** Downloads the videos of a cooking session one after the other, because the network in kitchens is often slow. */
export function useDownloadClips(clips: readonly StepClip[]): void {
  const client = useClient()
  const isOnline = useOnline()
  const downloadAll = useEffectEvent(async (isWanted: () => boolean) => {
    for (const clip of clips) {
      if (!isWanted()) return
      // If the download fails, the clip still plays from the server.
      await downloadClip(client, clip).catch((error) =>
        appLog.warn('clip.keep', { cause: String(error) }),
      )
    }
  })
  const videos = [...new Set(clips.map(({ mediaId }) => mediaId))].join()
  useEffect(() => {
    let isWanted = isOnline && videos !== ''
    void downloadAll(() => isWanted)
    return () => {
      isWanted = false
    }
  }, [isOnline, videos])
}
