import { useTheme } from '@fendles/design/theme/useTheme'
import Svg, { Circle, Path, Rect } from 'react-native-svg'
import type { FileType } from './fileFacts'

type Props = { type: FileType; color?: string; size?: number }

export function FileTypeGlyph({ type, color, size = 16 }: Props) {
  const { ink } = useTheme().color
  const paint = color ?? ink
  const line = { stroke: paint, strokeWidth: 1.25, fill: 'none' }
  return (
    <Svg width={size} height={size} viewBox="0 0 16 16" aria-hidden>
      {type === 'image' ? (
        <>
          <Rect x={0.6} y={2.1} width={14.8} height={11.8} rx={2} {...line} />
          <Circle cx={4.5} cy={6} r={1.5} {...line} />
          <Path
            d="M1.4 13.2 L9 6.2 L15 12"
            strokeLinecap="round"
            strokeLinejoin="round"
            {...line}
          />
        </>
      ) : (
        <>
          <Path d="M2.6 0.6 H10 L13.4 4 V15.4 H2.6 Z" strokeLinejoin="round" {...line} />
          <Path d="M10 0.6 V4 H13.4" strokeLinejoin="round" {...line} />
          {WRITING[type].map(([y, height]) => (
            <Rect key={y} x={5} y={y} width={6} height={height} fill={paint} />
          ))}
        </>
      )}
    </Svg>
  )
}

/** The vertical position and height of the lines on the sheet of paper. */
const WRITING: Record<Exclude<FileType, 'image'>, readonly (readonly [number, number])[]> = {
  pdf: [[10.5, 3]],
  doc: [
    [7, 1],
    [9.5, 1],
    [12, 1],
  ],
  other: [],
}
