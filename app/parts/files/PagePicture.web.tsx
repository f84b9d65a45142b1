import { createElement, type ReactNode } from 'react'
import { usePagePicture } from './usePagePicture'

type Props = {
  url: string | null | undefined
  label?: string
  fallback?: ReactNode
  onMissing?(): void
}

/** As a plain element: lists scroll past a hundred pictures a second. */
export function PagePicture({ url, label, fallback, onMissing }: Props) {
  const { uri, ...events } = usePagePicture(url, onMissing)
  if (uri === null) return fallback
  return createElement('img', {
    ...events,
    // A list that draws another thing in this place would else show the last one's until it has loaded.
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
