import type { LibraryFiles } from '@fendles/client/files/libraryFiles'
import { pagePicturePaths } from '@fendles/core/files/filePaths'
import { useState } from 'react'
import { appLog } from '../../base/frame/appLog'
import { useClient } from '../../base/library/useClient'
import { useOnline } from '../../base/platform/useOnline'

/** Replaces an address that couldn't be loaded: with a local copy, or with nothing. */
type StandIn = { url: string; wasOnline: boolean; uri: string | null }

/**
 * The address from which to show an image that the server stores for a web page. Null if there is none. Images are
 * cached on this device once they have been seen. `onMissing` is called if the image can't be loaded.
 */
export function usePagePicture(url: string | null | undefined, onMissing?: () => void) {
  const { files } = useClient()
  const isOnline = useOnline()
  const [standIn, setStandIn] = useState<StandIn | null>(null)
  // When the network returns, the server is asked again.
  const isHeld = standIn?.url === url && standIn?.wasOnline === isOnline
  const uri = (isHeld ? standIn?.uri : url) || null
  return {
    uri,
    onLoad: () => {
      if (url && uri === url) keepPicture(files, url)
    },
    onError: () => {
      if (!url) return
      const showInstead = (other: string | null) => {
        setStandIn({ url, wasOnline: isOnline, uri: other })
        if (other === null) onMissing?.()
      }
      if (uri === url) pictureHere(files, url).then(showInstead, () => showInstead(null))
      else showInstead(null)
    },
  }
}

async function pictureHere(files: LibraryFiles, url: string): Promise<string | null> {
  const [path] = pagePicturePaths(url)
  return path ? files.addressOf(path) : null
}

const seen = new WeakMap<LibraryFiles, Set<string>>()
let lastKept = Promise.resolve()

/** One at a time, because fast scrolling can show hundreds. */
function keepPicture(files: LibraryFiles, url: string): void {
  const [path] = pagePicturePaths(url)
  const seenHere = seen.get(files) ?? new Set()
  if (!path || seenHere.has(path)) return
  seen.set(files, seenHere.add(path))
  lastKept = lastKept.then(() => copyHere(files, path, url))
}

async function copyHere(files: LibraryFiles, path: string, url: string): Promise<void> {
  try {
    if ((await files.size(path)) === null) await files.copyIn(path, url)
  } catch (error) {
    // Not important: the image is still shown while online.
    appLog.warn('files.keep_picture', { cause: String(error) })
  }
}
