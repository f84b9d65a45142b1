/** Shows nothing of a view's content beyond its edges. */
export const clipped = { overflow: 'hidden' } as const
