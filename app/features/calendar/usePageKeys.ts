import type { RefObject } from 'react'
import type { HostInstance } from 'react-native'

/** Functions by the name of the key, such as "ArrowLeft". */
export type PageKeys = Record<string, () => void>

/** In browsers, handles keyboard shortcuts while the page is visible, except in text fields. Does nothing on phones. */
export function usePageKeys(_page: RefObject<HostInstance | null>, _keys: PageKeys): void {}
