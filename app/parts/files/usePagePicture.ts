import type { LibraryFiles } from '@fendles/client/files/libraryFiles'
import { pagePicturePaths } from '@fendles/core/files/filePaths'
import { useState } from 'react'
import { appLog } from '../../base/frame/appLog'
import { useClient } from '../../base/library/useClient'
import { useOnline } from '../../base/platform/useOnline'
import { currentPictureUrl } from './currentPictureUrl'

/** What to show if `url` couldn't be loaded: a copy on this device, or null if there is none. */
type Fallback = { url: string; wasOnline: boolean; uri: string | null }

/**
 * Images are cached on this device once they have been shown. `onMissing` is called if the image can't be loaded and
 * isn't cached.
 */
export function usePagePicture(storedUrl: string | null | undefined, onMissing?: () => void) {
  const { files } = useClient()
  const url = storedUrl && currentPictureUrl(storedUrl)
  const isOnline = useOnline()
  const [fallback, setFallback] = useState<Fallback | null>(null)
  // Tries the server again when the network returns.
  const usesFallback = fallback?.url === url && fallback?.wasOnline === isOnline
  const uri = (usesFallback ? fallback?.uri : url) || null
  return {
    uri,
    onLoad: () => {
      if (url && uri === url) cachePicture(files, url)
    },
    onError: () => {
      if (!url) return
      const showInstead = (copy: string | null) => {
        setFallback({ url, wasOnline: isOnline, uri: copy })
        if (copy === null) onMissing?.()
      }
      if (uri === url) cachedPicture(files, url).then(showInstead, () => showInstead(null))
      else showInstead(null)
    },
  }
}

async function cachedPicture(files: LibraryFiles, url: string): Promise<string | null> {
  const [path] = pagePicturePaths(url)
  return path ? files.addressOf(path) : null
}

const copied = new WeakMap<LibraryFiles, Set<string>>()
let lastCopy = Promise.resolve()

/** Copies images one at a time, because fast scrolling can show hundreds. */
function cachePicture(files: LibraryFiles, url: string): void {
  const [path] = pagePicturePaths(url)
  const copiedPaths = copied.get(files) ?? new Set()
  if (!path || copiedPaths.has(path)) return
  copied.set(files, copiedPaths.add(path))
  lastCopy = lastCopy.then(() => copyToDevice(files, path, url))
}

async function copyToDevice(files: LibraryFiles, path: string, url: string): Promise<void> {
  try {
    if ((await files.size(path)) === null) await files.copyIn(path, url)
  } catch (error) {
    // Not important: the image is still shown while online.
    appLog.warn('files.keep_picture', { cause: String(error) })
  }
}
