import { layout, space } from '../tokens'

/** The layout of a full-width row in a group. */
export const rowBox = {
  minHeight: layout.rowMin,
  flexDirection: 'row',
  alignItems: 'center',
  gap: space.s3,
  paddingHorizontal: layout.gutter,
  paddingVertical: space.s3,
} as const
