import type { RefObject } from 'react'
import type { HostInstance } from 'react-native'

/** On phones the sheet leaves a swipe from card to card alone. */
export function useSidewaysSwipe(_page: RefObject<HostInstance | null>): void {}
