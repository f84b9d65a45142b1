/** Does nothing on phones, where lifting the finger after a long press doesn't press anything. */
export function ignoreLift(): void {}
