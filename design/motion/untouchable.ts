export const untouchable = { inert: true, pointerEvents: 'none', 'aria-hidden': true } as const
