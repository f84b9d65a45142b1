import type { Ref } from 'react'
import { ScrollView, type ScrollViewInstance, type ScrollViewProps } from 'react-native'

export type SideStripProps = Omit<ScrollViewProps, 'horizontal'> & { ref?: Ref<ScrollViewInstance> }

/** A row that a finger scrolls sideways. A mouse gets buttons for it. */
export function SideStrip(props: SideStripProps) {
  return <ScrollView horizontal showsHorizontalScrollIndicator={false} {...props} />
}
