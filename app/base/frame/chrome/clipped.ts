/** Hides everything outside of a view's edges. */
export const clipped = { overflow: 'hidden' } as const
