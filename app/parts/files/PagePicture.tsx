import type { ReactNode } from 'react'
import { Image, StyleSheet } from 'react-native'
import { usePagePicture } from './usePagePicture'

type Props = {
  /** A picture that our server keeps. */
  url: string | null | undefined
  /** What it shows, where nothing else says so. */
  label?: string
  /** Stands where there is none, or none that can be shown. */
  fallback?: ReactNode
  /** Hears of one that can't be shown. */
  onMissing?(): void
}

/** Fills the frame around it with the picture of a page or a thing. */
export function PagePicture({ url, label, fallback, onMissing }: Props) {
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
