import { type ComponentRef, type Ref, useImperativeHandle } from 'react'
import type { ScrollView, ScrollViewProps } from 'react-native'
import Animated, {
  type SharedValue,
  useAnimatedRef,
  useScrollOffset,
} from 'react-native-reanimated'

type Scroller = ComponentRef<typeof ScrollView>
type Props = ScrollViewProps & { offset: SharedValue<number>; ref?: Ref<Scroller | null> }

/** The scroll view of a list whose offset moves other things too, without waiting for scripts. */
export function FollowedScroll({ offset, ref, ...props }: Props) {
  const view = useAnimatedRef<Scroller>()
  useScrollOffset(view, offset)
  useImperativeHandle<Scroller | null, Scroller | null>(ref, () => view.current)
  return <Animated.ScrollView {...props} ref={view} />
}
