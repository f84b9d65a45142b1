import type { ReactNode } from 'react'
import { Image, StyleSheet } from 'react-native'
import { usePagePicture } from './usePagePicture'

export type PagePictureProps = {
  /** The address of an image on our server. */
  url: string | null | undefined
  /** Describes the image for screen readers, if nothing else does. */
  label?: string
  fallback?: ReactNode
  onMissing?(): void
}

/** The image of a web page or thing, which fills its container. */
export function PagePicture({ url, label, fallback, onMissing }: PagePictureProps) {
  const { uri, ...events } = usePagePicture(url, onMissing)
  if (uri === null) return fallback
  return (
    <Image
      {...events}
      source={{ uri }}
      resizeMode="cover"
      accessible={label !== undefined}
      aria-label={label}
      accessibilityIgnoresInvertColors
      style={StyleSheet.absoluteFill}
    />
  )
}
