import type { RefObject } from 'react'

/** Phones scroll to what gets the focus by themselves. */
export function useFocusRoom(_scroll: RefObject<unknown>): void {}
