import type { RefObject } from 'react'
import type { HostInstance } from 'react-native'

/** Phones keep the focus in a layer because of `aria-modal`. Browsers use the .web version of this file. */
export function useFocusTrap(_layer: RefObject<HostInstance | null>, _isOpen: boolean): void {}
