import type { RefObject } from 'react'

/** Phones scroll to focused elements by themselves. */
export function useFocusRoom(_scroll: RefObject<unknown>): void {}
