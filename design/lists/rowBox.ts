import { layout, space } from '../tokens'

export const rowBox = {
  minHeight: layout.rowMin,
  flexDirection: 'row',
  alignItems: 'center',
  gap: space.s3,
  paddingHorizontal: layout.gutter,
  paddingVertical: space.s3,
} as const
