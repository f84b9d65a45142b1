import type { RefObject } from 'react'
import type { HostInstance } from 'react-native'

/** On phones, `aria-modal` says as much. */
export function useHeldFocus(_layer: RefObject<HostInstance | null>, _isOpen: boolean): void {}
