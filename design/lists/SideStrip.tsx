import type { Ref } from 'react'
import { ScrollView, type ScrollViewInstance, type ScrollViewProps } from 'react-native'

export type SideStripProps = Omit<ScrollViewProps, 'horizontal'> & { ref?: Ref<ScrollViewInstance> }

/** A row that scrolls horizontally. With a mouse, it shows buttons for scrolling. */
export function SideStrip(props: SideStripProps) {
  return <ScrollView horizontal showsHorizontalScrollIndicator={false} {...props} />
}
