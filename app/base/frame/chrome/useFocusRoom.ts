import type { RefObject } from 'react'

/** Only needed in browsers (`useFocusRoom.web.ts`): phones scroll to focused elements anyway. */
export function useFocusRoom(_scroll: RefObject<unknown>): void {}
