/** Nothing inside a view with these answers: no finger, no keyboard, no screen reader. */
export const untouchable = { inert: true, pointerEvents: 'none', 'aria-hidden': true } as const
