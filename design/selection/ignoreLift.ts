/** Ignores the click that can follow a long press in browsers. Phone apps get no such click. */
export function ignoreLift(): void {}
