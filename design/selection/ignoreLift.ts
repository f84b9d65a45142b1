/** Only browsers need this: on phones, lifting the finger after a long press doesn't press anything. */
export function ignoreLift(): void {}
