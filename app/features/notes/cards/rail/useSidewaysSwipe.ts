import type { RefObject } from 'react'
import type { HostInstance } from 'react-native'

/** Does nothing on phones. Only in browsers, the rail's sheet blocks swipes between cards. */
export function useSidewaysSwipe(_page: RefObject<HostInstance | null>): void {}
