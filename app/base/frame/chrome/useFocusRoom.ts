import type { RefObject } from 'react'

/** Does nothing on phones, which scroll to focused elements by themselves. */
export function useFocusRoom(_scroll: RefObject<unknown>): void {}
