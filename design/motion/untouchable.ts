/** Props that make a view's content inaccessible to touch, keyboard and screen readers. */
export const untouchable = { inert: true, pointerEvents: 'none', 'aria-hidden': true } as const
