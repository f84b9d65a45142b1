import type { RefObject } from 'react'
import type { HostInstance } from 'react-native'

export type ContextMenu = { isOpen: boolean; open(): void }

/** Does nothing on phones. Browsers use the .web version of this file. */
export function useContextMenu(
  _row: RefObject<HostInstance | null>,
  _menu: ContextMenu | null,
): void {}
