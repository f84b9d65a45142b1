import type { RefObject } from 'react'

/** Keeps focused elements in view. Phones do that anyway. Browsers use `useFocusRoom.web.ts`. */
export function useFocusRoom(_message: RefObject<unknown>): void {}
