import { createElement } from 'react'
import type { PagePictureProps } from './PagePicture'
import { usePagePicture } from './usePagePicture'

/**
 * Uses a plain <img>, because React Native's `Image` is too slow for lists that scroll past a hundred images a second.
 */
export function PagePicture({ url, label, fallback, onMissing }: PagePictureProps) {
  const { uri, ...events } = usePagePicture(url, onMissing)
  if (uri === null) return fallback
  return createElement('img', {
    ...events,
    // Without the key, a reused list row would show the previous image until the new one is loaded.
    key: uri,
    src: uri,
    alt: label ?? '',
    decoding: 'async',
    draggable: false,
    style: FILLS_FRAME,
  })
}

const FILLS_FRAME = {
  position: 'absolute',
  inset: 0,
  width: '100%',
  height: '100%',
  objectFit: 'cover',
}
