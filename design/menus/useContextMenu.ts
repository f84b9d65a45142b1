import type { RefObject } from 'react'
import type { HostInstance } from 'react-native'

export type ContextMenu = { isOpen: boolean; open(): void }

/** Phones have no other way to ask for a menu than holding. */
export function useContextMenu(_row: RefObject<HostInstance | null>, _menu: ContextMenu): void {}
