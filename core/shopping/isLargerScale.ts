/** Devices store numbers with 15 digits, so a scale of 4/3 comes back slightly smaller. */
export const isLargerScale = (scale: number, before: number) => scale > before * (1 + 1e-9)
