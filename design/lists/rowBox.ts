import { layout, space } from '../tokens'

/** The room of a row in a group, from side to side. */
export const rowBox = {
  minHeight: layout.rowMin,
  flexDirection: 'row',
  alignItems: 'center',
  gap: space.s3,
  paddingHorizontal: layout.gutter,
  paddingVertical: space.s3,
} as const
