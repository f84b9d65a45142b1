import type { BottomTabNavigationOptions } from 'expo-router/js-tabs'
import { Easing } from 'react-native'
import { SCENE_SCALE } from './sceneScale'

type TabMotion = Pick<BottomTabNavigationOptions, 'sceneStyleInterpolator' | 'transitionSpec'>

/** One tab fades out and shrinks slightly, then the next one fades in. */
const fadeThrough: TabMotion = {
  transitionSpec: {
    animation: 'timing',
    config: { duration: 100, easing: Easing.bezier(0.65, 0, 0.35, 1) },
  },
  sceneStyleInterpolator({ current: { progress } }) {
    // 0 is the current tab, -1 and 1 are the tabs before and after it.
    const inputRange = [-1, -0.5, 0, 0.5, 1]
    const scale = progress.interpolate({
      inputRange,
      outputRange: [SCENE_SCALE, SCENE_SCALE, 1, SCENE_SCALE, SCENE_SCALE],
    })
    return {
      sceneStyle: {
        opacity: progress.interpolate({ inputRange, outputRange: [0, 0, 1, 0, 0] }),
        transform: [{ scale }],
      },
    }
  },
}

const crossfade: TabMotion = {
  transitionSpec: { animation: 'timing', config: { duration: 80, easing: Easing.linear } },
  sceneStyleInterpolator: ({ current: { progress } }) => ({
    sceneStyle: {
      opacity: progress.interpolate({ inputRange: [-1, 0, 1], outputRange: [0, 1, 0] }),
    },
  }),
}

export function tabMotion(reduced: boolean): TabMotion {
  return reduced ? crossfade : fadeThrough
}
