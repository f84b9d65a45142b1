/** Phones have the whole app from the start; browsers need the twin of this file. */
export function keepAppFiles(): void {}
