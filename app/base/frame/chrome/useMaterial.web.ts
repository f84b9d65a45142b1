import { withAlpha } from '@fendles/design/colour/colourText'
import { useTheme } from '@fendles/design/theme/useTheme'
import type { ViewStyle } from 'react-native'

/** A style and not a component, because browsers don't always blur inside an element that has its own opacity. */
export function useMaterial(fade: number): ViewStyle {
  const { aura, color } = useTheme()
  return {
    backgroundColor: withAlpha(aura?.base ?? color.ground, 0.8),
    backdropFilter: 'blur(16px) saturate(1.4)',
    maskImage: `linear-gradient(to top, transparent, black ${fade}px)`,
  } as object
}
