/**
 * Ignores tiny differences: devices store numbers with 15 digits, so a stored scale of 4/3 is
 * slightly smaller than 4/3.
 */
export const isLargerScale = (scale: number, before: number) => scale > before * (1 + 1e-9)
