import { type ComponentRef, type Ref, useImperativeHandle } from 'react'
import type { ScrollView, ScrollViewProps } from 'react-native'
import Animated, {
  type SharedValue,
  useAnimatedRef,
  useScrollOffset,
} from 'react-native-reanimated'

type Scroller = ComponentRef<typeof ScrollView>
type Props = ScrollViewProps & { offset: SharedValue<number>; ref?: Ref<Scroller | null> }

/**
 * A scroll view that writes its position to `offset` on the UI thread, so that other views can move with it without
 * delay.
 */
export function FollowedScroll({ offset, ref, ...props }: Props) {
  const view = useAnimatedRef<Scroller>()
  useScrollOffset(view, offset)
  useImperativeHandle<Scroller | null, Scroller | null>(ref, () => view.current)
  return <Animated.ScrollView {...props} ref={view} />
}
