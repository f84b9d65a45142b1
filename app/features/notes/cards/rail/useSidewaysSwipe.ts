import type { RefObject } from 'react'
import type { HostInstance } from 'react-native'

/** Only browsers need this. On phones, the sheet doesn't block swipes between cards. */
export function useSidewaysSwipe(_page: RefObject<HostInstance | null>): void {}
