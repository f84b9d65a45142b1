import type { RefObject } from 'react'
import type { HostInstance } from 'react-native'

/** Does nothing on phones. Browsers use the .web version of this file. */
export function useActionsKey(_actions: RefObject<HostInstance | null>): void {}
