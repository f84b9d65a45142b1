import type { Ref } from 'react'
import { ScrollView, type ScrollViewInstance, type ScrollViewProps } from 'react-native'

export type SideStripProps = Omit<ScrollViewProps, 'horizontal'> & { ref?: Ref<ScrollViewInstance> }

/** In browsers, the strip also has buttons for scrolling with a mouse. */
export function SideStrip(props: SideStripProps) {
  return <ScrollView horizontal showsHorizontalScrollIndicator={false} {...props} />
}
