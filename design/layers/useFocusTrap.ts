import type { RefObject } from 'react'
import type { HostInstance } from 'react-native'

/** Phones do this themselves because of `aria-modal`. */
export function useFocusTrap(_layer: RefObject<HostInstance | null>, _isOpen: boolean): void {}
