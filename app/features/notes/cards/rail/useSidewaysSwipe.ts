import type { RefObject } from 'react'
import type { HostInstance } from 'react-native'

/** Nothing to do on phones, where the sheet doesn't interfere with swipes between cards. */
export function useSidewaysSwipe(_page: RefObject<HostInstance | null>): void {}
