import { useReducedMotion } from '@fendles/design/motion/useReducedMotion'
import { Tabs } from 'expo-router/js-tabs'
import type { ReactElement } from 'react'
import { useHeight } from '../chrome/useHeight'
import { slideStarting, transitionEndListeners } from '../navigation/slides'
import { ScreenErrorBoundary } from '../ScreenErrorBoundary'
import { TabBar, type TabBarProps } from './TabBar'
import { TabQuerySubscription } from './TabQuerySubscription'
import { TabBarRoomContext } from './tabBarRoom'
import { tabMotion } from './tabMotion'

type Props = Pick<TabBarProps, 'tabs' | 'strip' | 'capture'>

export function TabsLayout({ tabs, strip, capture }: Props) {
  const room = useHeight()
  const reduced = useReducedMotion()
  return (
    <TabBarRoomContext value={room.height}>
      <Tabs
        screenOptions={{ headerShown: false, ...tabMotion(reduced) }}
        screenListeners={transitionEndListeners}
        screenLayout={tabLayout}
        tabBar={({ state, emitter, navigateToTab }) => (
          <TabBar
            tabs={tabs}
            active={state.routes[state.index]?.name}
            onSelect={(route) => {
              const index = state.routes.findIndex(({ name }) => name === route)
              const target = state.routes[index]?.key
              if (target === undefined) return
              // The current tab responds to this event, usually by scrolling to the top.
              emitter.emit({ type: 'tabPress', target, canPreventDefault: true })
              if (index === state.index) return
              slideStarting()
              navigateToTab(target)
            }}
            strip={strip}
            capture={capture}
            room={room}
          />
        )}
      >
        {tabs.map(({ route, label }) => (
          <Tabs.Screen key={route} name={route} options={{ title: label }} />
        ))}
      </Tabs>
    </TabBarRoomContext>
  )
}

type TabScreen = { route: { name: string }; options: { title?: string }; children: ReactElement }

function tabLayout({ route, options, children }: TabScreen) {
  return (
    <ScreenErrorBoundary kind="tab" route={route.name} title={options.title}>
      <TabQuerySubscription>{children}</TabQuerySubscription>
    </ScreenErrorBoundary>
  )
}
