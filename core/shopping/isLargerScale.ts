/**
 * Whether a recipe's amounts are multiplied by more than before. Devices store numbers with 15 digits, so 4/3 comes
 * back from them slightly smaller.
 */
export const isLargerScale = (scale: number, before: number) => scale > before * (1 + 1e-9)
