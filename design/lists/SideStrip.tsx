import type { Ref } from 'react'
import { ScrollView, type ScrollViewInstance, type ScrollViewProps } from 'react-native'

export type SideStripProps = Omit<ScrollViewProps, 'horizontal'> & { ref?: Ref<ScrollViewInstance> }

/** Scrolls sideways. In browsers, `SideStrip.web.tsx` adds buttons for scrolling with a mouse. */
export function SideStrip(props: SideStripProps) {
  return <ScrollView horizontal showsHorizontalScrollIndicator={false} {...props} />
}
