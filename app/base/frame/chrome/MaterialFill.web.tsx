import { withAlpha } from '@fendles/design/colour/colourText'
import { useTheme } from '@fendles/design/theme/useTheme'
import { createElement } from 'react'

export function MaterialFill({ fade }: { fade: number }) {
  const { aura, color } = useTheme()
  const maskImage = `linear-gradient(to top, transparent, black ${fade}px)`
  const style = {
    position: 'absolute',
    inset: 0,
    backgroundColor: withAlpha(aura?.base ?? color.ground, 0.8),
    backdropFilter: 'blur(16px) saturate(1.4)',
    maskImage,
  }
  return createElement('div', { style })
}
