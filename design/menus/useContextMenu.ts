import type { RefObject } from 'react'
import type { HostInstance } from 'react-native'

export type ContextMenu = { isOpen: boolean; open(): void }

/** On phones, only a long press opens the menu. */
export function useContextMenu(_row: RefObject<HostInstance | null>, _menu: ContextMenu): void {}
