import type { ReactNode } from 'react'
import type { PressableProps } from 'react-native'
import { pressWithKeys } from './pressWithKeys'
import { usePressOnce } from './usePressOnce'
import { usePressReach } from './usePressReach'

export type PressableControl = Omit<
  PressableProps,
  'onPress' | 'onKeyDown' | 'style' | 'hitSlop' | 'children'
> & {
  onPress?(): void
  children?: ReactNode
}

export function usePressable({ onPress, children, role = 'button', ...props }: PressableControl) {
  const press = usePressOnce(onPress)
  const enabled = press !== undefined && !props.disabled
  const reach = usePressReach(props.onLayout)
  return {
    ...props,
    ...reach.props,
    enabled,
    role,
    // Browsers take the focus from disabled buttons. It stays on a busy one, or the next press would do something else.
    disabled: props.disabled && !props['aria-busy'],
    onPress: enabled ? press : undefined,
    onKeyDown: enabled && role !== 'button' ? pressWithKeys(press) : undefined,
    children: (
      <>
        {reach.area}
        {children}
      </>
    ),
  }
}
