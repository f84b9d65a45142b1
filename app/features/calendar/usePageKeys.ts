import type { RefObject } from 'react'
import type { HostInstance } from 'react-native'

/** What each key does, by its name. */
export type PageKeys = Record<string, () => void>

/** In browsers a page in view answers keys, wherever on the screen the focus is. */
export function usePageKeys(_page: RefObject<HostInstance | null>, _keys: PageKeys): void {}
