import { useTheme } from '@fendles/design/theme/useTheme'
import Svg, { Circle } from 'react-native-svg'
import { macroPaint } from './macroPaint'
import type { MacroShare } from './macroShares'

type Props = { shares: readonly MacroShare[]; size: number; stroke: number }

export function MacroDonut({ shares, size, stroke }: Props) {
  const theme = useTheme()
  const middle = size / 2
  const radius = (size - stroke) / 2
  const circumference = 2 * Math.PI * radius
  const ring = { cx: middle, cy: middle, r: radius, fill: 'none', strokeWidth: stroke }
  return (
    <Svg width={size} height={size} viewBox={`0 0 ${size} ${size}`} aria-hidden>
      <Circle {...ring} stroke={theme.color.well} />
      {shares.map(({ key, share, start }) =>
        share > 0 ? (
          <Circle
            key={key}
            {...ring}
            stroke={macroPaint(theme)[key]}
            strokeDasharray={[share * circumference, circumference]}
            strokeDashoffset={-start * circumference}
            transform={`rotate(-90 ${middle} ${middle})`}
          />
        ) : null,
      )}
    </Svg>
  )
}
