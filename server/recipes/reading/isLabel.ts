/** The end of a sentence before another one. */
export const FULL_STOP_INSIDE = /\p{Ll}{4}\)?[.!]\s+\p{Lu}/u

/** True for "For the sauce:" and "Make the crust:", but not for "Beat the eggs. Then add:", which is a step. */
export const isLabel = (text: string) => text.endsWith(':') && !FULL_STOP_INSIDE.test(text)
