export const clipped = { overflow: 'hidden' } as const
